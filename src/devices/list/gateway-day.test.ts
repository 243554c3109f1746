import { afterEach, beforeEach, expect, it } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { device, gateway, home, keepTree, listOf } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { linked, sentCommands } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import { fetchTree } from '@/app/link/link';
import { popUps } from '@/app/screen/pop-ups';
import { clockText } from '@/services/gateway-clock';
import { renewTreeAtNight } from './gateway-day';

// Nights in Berlin, by UTC.
const [SPRING, AUTUMN] = ['2026-03-29T', '2026-10-25T'];
const HOUR = 3600;

const berlin = (dstOffset: number) => gateway([device({ battery: 1300 })], { rawOffset: HOUR, dstOffset });
const bringList = (dstOffset: number) => hear('getAllDevices-res', listOf(berlin(dstOffset)));

async function reach(moment: string): Promise<string[]> {
  setTime(moment);
  await nextTick();
  return sentCommands();
}

let night = effectScope();
beforeEach(() => void (night = effectScope()));
afterEach(() => {
  night.stop();
  linked.value = true;
});

function begin(day: string, dstOffset: number): void {
  setTime(`${day}00:00Z`);
  keepTree(berlin(dstOffset));
  night.run(renewTreeAtNight);
}

it('a device list each night brings summer time, and nothing to read', async () => {
  begin(SPRING, 0);
  expect(await reach(`${SPRING}02:29Z`)).toEqual([]);
  expect(await reach(`${SPRING}02:31Z`)).toEqual(['getAllDevices']);
  bringList(HOUR);
  expect([clockText(home()), popUps]).toEqual(['29/03/2026, Sun, 04:31', []]);
  expect(await reach('2026-03-30T01:29Z')).toHaveLength(1);
  expect(await reach('2026-03-30T01:31Z')).toHaveLength(2);
});

it('half past three comes twice when summer time ends, but one device list is enough', async () => {
  begin(AUTUMN, HOUR);
  expect(await reach(`${AUTUMN}01:31Z`)).toHaveLength(1);
  bringList(0);
  expect(await reach(`${AUTUMN}02:31Z`)).toHaveLength(1);
  expect(await reach('2026-10-26T02:31Z')).toHaveLength(2);
});

it.each([
  ['a', 'the link has lived on', () => {}, 1],
  ['no further', 'the new link has asked already', fetchTree, 1],
  [
    'no',
    'one has come already',
    () => {
      fetchTree();
      bringList(HOUR);
    },
    1,
  ],
])('a phone that wakes in the morning asks for %s device list if %s', async (_, __, wake, asked) => {
  begin(SPRING, 0);
  linked.value = false;
  expect(await reach(`${SPRING}07:00Z`)).toEqual([]);
  linked.value = true;
  wake();
  expect(await reach(`${SPRING}07:01Z`)).toHaveLength(asked);
});
