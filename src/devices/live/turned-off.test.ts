import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { effectScope, nextTick, type EffectScope } from 'vue';
import { device, gateway, keepTree, lawn } from '@fixtures/garden';
import { hearOfLawn } from '@fixtures/server';
import { sentCommands } from '@fixtures/socket';
import { jump, setTime } from '@fixtures/time';
import type { EndDeviceRecord } from '@/protocol/records';
import { watchReturns } from './turned-off';
import { modeAfterInstant } from './work-ahead';

const on: Partial<EndDeviceRecord> = { currentMode: 'M', manualMode: [{ action: true, duration: 5 }], doBack: true };
const off = { action: false, duration: 0, Y: 2026, X: 6, Z: 1, H: 8, M: 0 };

let screen: EffectScope;

beforeEach(() => {
  setTime('2026-06-01T08:00:20Z');
  screen = effectScope();
  screen.run(watchReturns);
});
afterEach(() => screen.stop());

const turnOff = (order = off): void =>
  hearOfLawn('activateManualMode-res', { manualMode: { ...order, doBackSwitch: true } });

async function pass(seconds: number): Promise<void> {
  jump(seconds);
  await nextTick();
}

test.each<[string, () => void]>([
  ['did nothing', () => (keepTree(gateway([device()])), turnOff())],
  ['was a master valve', () => (keepTree(gateway([device({ ...on, prevMode: 'Z' })])), turnOff())],
  [
    'was turned off just before the app was opened',
    () => keepTree(gateway([device({ ...on, manualMode: [off], prevMode: 'T' })])),
  ],
])('what a device that %s does after OFF, one device list has to tell', async (_, begin) => {
  begin();
  const before = modeAfterInstant(lawn());
  const asked = [];
  for (const seconds of [60, 150, 60]) {
    await pass(seconds);
    asked.push(sentCommands().length);
  }
  expect([asked, sentCommands(), modeAfterInstant(lawn())]).toEqual([[0, 1, 1], ['getAllDevices'], before]);
  keepTree(gateway([{ ...lawn() }]));
  await pass(200);
  expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([['getAllDevices'], 'M']);
});

it('is off for good if the device list says so, whatever the time of its gateway', () => {
  keepTree(gateway([device({ ...on, prevMode: 'T' })]));
  turnOff({ ...off, H: 12 });
  jump(200);
  keepTree(gateway([{ ...lawn() }]));
  expect(modeAfterInstant(lawn())).toBe('M');
});

it('has its time to go back to the plan as soon as a lost device is in reach again', async () => {
  keepTree(gateway([device({ ...on, prevMode: 'T' })]));
  turnOff();
  lawn().status = 'Not connected';
  await pass(600);
  keepTree(gateway([{ ...lawn() }]));
  await pass(600);
  lawn().status = 'Connected';
  await pass(30);
  expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([[], 'T']);
  await pass(150);
  expect(sentCommands()).toEqual(['getAllDevices']);
});
