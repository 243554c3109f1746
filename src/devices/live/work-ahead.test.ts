import { beforeEach, expect, test } from 'vitest';
import { device, gateway, keepTree, lawn } from '@fixtures/garden';
import { setTime } from '@fixtures/time';
import { startEcoPause } from './eco-pause';
import { modeAfterInstant, planModesAhead, watersOrWaits } from './work-ahead';

const on = { action: true, duration: 5 };
const off = { action: false, duration: 0, Y: 2026, X: 6, Z: 1, H: 8, M: 0 };
const longOff = { currentMode: 'M', manualMode: [{ ...off, H: 7, M: 57 }], doBack: true, prevMode: 'T' } as const;
const ecoW = Date.UTC(2026, 5, 1, 8, 2);

beforeEach(() => setTime('2026-06-01T08:00:20Z'));

test.each<[string, object, waters: boolean, plans: string, then: string]>([
  ['does nothing', {}, false, '', 'N'],
  ['keeps to a plan', { currentMode: 'T' }, false, 'T', 'T'],
  ['waters by a plan', { currentMode: 'T', onDuration: 3, total: 5 }, true, 'T', 'T'],
  ['pauses', { pausedMode: 'D' }, false, 'D', 'N'],
  ['pauses by the home network', { susFlag: true, susMode: 'I,0,2' }, false, 'I', 'N'],
  ['waits in a batch', { currentMode: 'M', manualMode: [on], doBack: true, prevMode: 'I,0,2' }, true, 'I', 'I'],
  ['was watered at once', { currentMode: 'M', manualMode: [off], prevMode: 'T' }, false, '', 'M'],
  ['was just turned off', { currentMode: 'M', manualMode: [off], doBack: true, prevMode: 'T' }, false, 'T', 'T'],
  ['was turned off some minutes ago', longOff, false, '', 'M'],
  ['is about to water by volume', { ...longOff, manualMode: [{ ...off, action: true, H: 7 }] }, true, 'T', 'T'],
  ['has just watered for its time', { ...longOff, manualMode: [{ ...off, duration: 59, H: 7 }] }, false, 'T', 'T'],
  ['waters, although its record says off', { ...longOff, onDuration: 3, total: 5 }, true, 'T', 'T'],
  ['waits for its next pulse, although its record says off', { ...longOff, ecoW }, true, 'T', 'T'],
  ['is off, until somebody presses its button', { ...longOff, onDuration: 3, total: -1 }, true, '', 'M'],
  ['waters on after a pause', { currentMode: 'Y', manualMode: [on], doBack: true }, true, 'Y', 'Y'],
  [
    'is a master valve, watered at once',
    { currentMode: 'M', manualMode: [on], doBack: true, prevMode: 'Z' },
    true,
    '',
    'Z',
  ],
])('a device that %s', (_, fields, waters, plans, then) => {
  keepTree(gateway([device(fields)]));
  const one = lawn();
  expect([watersOrWaits(one), planModesAhead(one).join(), modeAfterInstant(one)]).toEqual([waters, plans, then]);
});

test('a device waits for the next pulse of its plan', () => {
  const one = device({ currentMode: 'T' });
  startEcoPause(one, 60);
  expect(watersOrWaits(one)).toBe(true);
});
