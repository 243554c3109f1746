import { describe, expect, it, test, vi } from 'vitest';
import { device, gateway, GATEWAY, keepTree } from '@fixtures/garden';
import { answer, texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { jump } from '@fixtures/time';
import { isMarkedDone } from '@/app/screen/done-mark';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { oddEvenPlan } from '../../../cloud/records.ts';
import { resumeAllPlans } from './resuming';

const modes = () => gateways.value[0].pendravel!.map(({ currentMode, pausedMode }) => currentMode + pausedMode);
const paused: Partial<EndDeviceRecord> = { currentMode: 'N', mqId: '07-x', timerIndex: 2, intervalMode: [] };

/** A gateway with one paused device for each set of fields. */
const open = (...devices: Partial<EndDeviceRecord>[]) =>
  keepTree(
    gateway(
      devices.map((fields, i) => device({ ...paused, macaddr: `D00000000000000${i}`, name: `D${i}`, ...fields })),
      { _id: 'g1' },
    ),
  );

async function resume(): Promise<void> {
  void resumeAllPlans();
  await answer(true);
}

const activated = (event: 'activateTimerMode-res' | 'activateDelayMode-res', place: number, result = 'Succeed') =>
  hear(event, { result, errMsg: result, gMacaddr: GATEWAY, tMacaddr: `D00000000000000${place}`, tcwpf: 0 });

describe('resuming all', () => {
  it('sends one command after the other, each for its own mode', async () => {
    open({ pausedMode: 'T' }, { pausedMode: 'I' }, { pausedMode: 'O', hide: true }, { pausedMode: 'D' }, {});
    await resume();
    expect(sentCommands()).toEqual([]);
    await vi.advanceTimersByTimeAsync(400);
    expect(sentCommands()).toEqual(['activateTimerMode']);
    activated('activateTimerMode-res', 0);
    expect(overlayText.value).toBeDefined();
    // This pause ends by itself before its turn comes.
    hear('resumeWorkMode', { gId: GATEWAY, tId: 'D000000000000003', mqId: '07-x' });
    await vi.advanceTimersByTimeAsync(5000);
    expect(sentCommands()).toEqual(['activateTimerMode', 'activateIntervalMode']);
    expect(lastPayload('activateTimerMode')).toEqual({ gId: 'g1', tId: 'D000000000000000', timerIndex: 2, volU: 'L' });
    const allPaused = { planIndex: -3, updateIntervalFlag: false, delFlag: false, Y: 0, X: 0, Z: 0 };
    expect(lastPayload('activateIntervalMode')).toMatchObject(allPaused);
    hear('activateIntervalMode-res', { result: 'No', gMacaddr: GATEWAY, tMacaddr: 'D000000000000001' });
    expect(overlayText.value).toBeUndefined();
    expect(modes()).toEqual(['T', 'NI', 'NO', 'D', 'N']);
  });

  it.each([
    ['Succeed', true],
    ['gOffline', false],
  ])('counts as done only when every device is: the last one answers "%s"', async (result, isDone) => {
    open({ pausedMode: 'T' }, { pausedMode: 'D' });
    await resume();
    await vi.advanceTimersByTimeAsync(400);
    activated('activateTimerMode-res', 0);
    await vi.advanceTimersByTimeAsync(500);
    expect(isMarkedDone('resumeAll')).toBe(false);
    activated('activateDelayMode-res', 1, result);
    await vi.advanceTimersByTimeAsync(0);
    expect(isMarkedDone('resumeAll')).toBe(isDone);
  });

  it('names those that stay paused, and says why if their plans are the reason', async () => {
    const byVolume = oddEvenPlan({ wType: 'v', slot: [{ H: 5, M: 0, volExp: 100, fsDur: 120 }] });
    const noMeter: Partial<EndDeviceRecord> = { pausedMode: 'O', oddEvenMode: [byVolume], fms: 'off' };
    open({ pausedMode: 'T' }, noMeter, { pausedMode: 'D', hide: true }, { susFlag: true, susMode: 'T' });
    await resume();
    await vi.advanceTimersByTimeAsync(400);
    activated('activateTimerMode-res', 0);
    await vi.advanceTimersByTimeAsync(0);
    const text = fillIn(words.stayPaused, { names: 'D1, D2, D3' });
    expect(texts()).toEqual([`${text}\n\nD1: ${Lan.errText2} ${words.resumedOthers}`]);
    expect([modes(), isMarkedDone('resumeAll')]).toEqual([['T', 'NO', 'ND', 'N'], false]);
  });

  it('breaks off when the phone has slept meanwhile', async () => {
    open({ pausedMode: 'T' }, { pausedMode: 'D' });
    await resume();
    await vi.advanceTimersByTimeAsync(400);
    activated('activateTimerMode-res', 0);
    jump(3600);
    await vi.advanceTimersByTimeAsync(400);
    expect([sentCommands(), texts()]).toEqual([['activateTimerMode'], [Lan.timeout]]);
    expect(isMarkedDone('resumeAll')).toBe(false);
  });

  it('gives up once for all, after ten seconds for each', async () => {
    open({ pausedMode: 'T' }, { pausedMode: 'D' }, { pausedMode: 'D' });
    await resume();
    await vi.advanceTimersByTimeAsync(1300);
    activated('activateDelayMode-res', 1);
    await vi.advanceTimersByTimeAsync(28_600);
    expect(popUps).toHaveLength(0);
    await vi.advanceTimersByTimeAsync(200);
    expect(texts()).toEqual([Lan.timeout]);
    expect(modes()).toEqual(['NT', 'D', 'ND']);
  });

  it('has nothing to do without a paused device in reach', async () => {
    open({ pausedMode: 'T', status: 'Not connected' });
    void resumeAllPlans();
    expect(told()).toBe(Lan.resumePre2);
    await resume();
    expect(told()).toContain('D0');
  });
});

test.each([
  ['of one device', { tId: 'D000000000000000', mqId: '07-x' }, ['T', 'ND', 'NO']],
  ['that a newer one has replaced', { tId: 'D000000000000000', mqId: '06-x' }, ['NT', 'ND', 'NO']],
  ['that the gateway ended', { tId: 'D000000000000000', mqId: '06-x', gFlag: true }, ['T', 'ND', 'NO']],
  ['of several devices', { mqId: '07-x' }, ['T', 'D', 'NO']],
])('the end of a pause %s', (_, report, after) => {
  open({ pausedMode: 'T' }, { pausedMode: 'D' }, { pausedMode: 'O', mqId: '08-x' });
  hear('resumeWorkMode', { gId: GATEWAY, ...report });
  expect(modes()).toEqual(after);
  expect(popUps).toHaveLength(0);
});

test('one pop-up names the devices that can’t be told to go on', () => {
  const offline = { pausedMode: 'T', status: 'Not connected' } as const;
  open(offline, { pausedMode: 'T' }, offline);
  hear('resumeWorkMode', { gId: GATEWAY, mqId: '07-x' });
  expect(texts()).toEqual([`${Lan.resumeFail} D0, D2`]);
});
