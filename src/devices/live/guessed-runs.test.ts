import { beforeEach, describe, expect, it } from 'vitest';
import { device, GATEWAY, gateway, keepTree, LAWN, lawn } from '@fixtures/garden';
import { hear, hearOfLawn } from '@fixtures/server';
import { jump, setTime } from '@fixtures/time';
import { online } from '@/phone/network';
import type { EndDeviceRecord, InstantModeRecord } from '@/protocol/records';
import { isGuessed } from './guessed-runs';
import { liveRun } from './live-run';

/** Ten minutes, of which so many are still to come. */
const waters = (onDuration: number) =>
  hear('wateringOn', { gId: GATEWAY, tId: LAWN, onDuration, total: 10, vel: 6000 });

const instant: InstantModeRecord = { action: true, duration: 10, Y: 2026, X: 6, Z: 1, H: 8, M: 0, wType: 'd' };
const answerOff = () =>
  hearOfLawn('activateManualMode-res', { manualMode: { ...instant, action: false, duration: 0, doBackSwitch: true } });

/** The lawn has watered for a minute. */
function open(fields: Partial<EndDeviceRecord> = {}): void {
  keepTree(gateway([device({ currentMode: 'M', doBack: true, manualMode: [{ ...instant }], ...fields })]));
  waters(10);
  jump(60);
  waters(9);
}

beforeEach(() => setTime('2026-06-01T08:00:00Z'));

describe('the end of a run is ordered, and not heard yet', () => {
  const plan: Partial<EndDeviceRecord> = {
    currentMode: 'T',
    doBack: false,
    manualMode: [{ ...instant, action: false }],
  };

  it.each<[string, Partial<EndDeviceRecord>, () => void, boolean]>([
    ['OFF, by whichever phone', {}, answerOff, true],
    ['back to the plan', {}, () => hearOfLawn('activateTimerMode-res', { timerIndex: 0 }), true],
    ['a pause of the plan', plan, () => hearOfLawn('reqWorkModeSync-res', { mqId: '07-1', pMode: 'T' }), true],
    ['a refusal', {}, () => hearOfLawn('activateManualMode-res', { result: 'gOffline' }), false],
    ['the same plan once more', plan, () => hearOfLawn('activateTimerMode-res', { timerIndex: 0 }), false],
    [
      'the end of a pause',
      { pausedMode: 'T' },
      () => hear('resumeWorkMode', { gId: GATEWAY, tId: LAWN, gFlag: true }),
      false,
    ],
  ])('after %s', (_, fields, order, expected) => {
    open(fields);
    expect(isGuessed(lawn())).toBe(false);
    jump(1);
    order();
    expect([isGuessed(lawn()), liveRun(lawn())?.minutes]).toEqual([expected, 1]);
  });

  it('as long as the device may sleep, whatever comes meanwhile', () => {
    open();
    jump(50);
    answerOff();
    jump(10);
    waters(8);
    expect(isGuessed(lawn())).toBe(true);
    keepTree(gateway([{ ...lawn(), onStamp: Date.now() }]));
    expect(isGuessed(lawn())).toBe(true);
    jump(60);
    waters(7);
    expect(isGuessed(lawn())).toBe(false);
  });

  it('but the next run is another one', () => {
    open();
    answerOff();
    jump(10);
    hear('wateringOff', { gId: GATEWAY, tId: LAWN, isFakeOff: 0 });
    waters(10);
    expect(isGuessed(lawn())).toBe(false);
  });
});

it('a phone without a network only guesses', () => {
  open();
  online.value = false;
  expect(isGuessed(lawn())).toBe(true);
  online.value = true;
  expect(isGuessed(lawn())).toBe(false);
});
