import { beforeEach, expect, it } from 'vitest';
import { device, GATEWAY, gateway, keepTree, LAWN, lawn } from '@fixtures/garden';
import { sentCommands } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import type { Sent } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, IntervalPlanRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { onActivateDelayModeRes, onActivateIntervalModeRes, onActivateTimerModeRes } from './activation';

const answer = { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: LAWN, tcwpf: 0 } as const;
const plan = (act = false): IntervalPlanRecord =>
  ({ act, interval: 2, slot: [], Y: 2026, X: 5, Z: 1 }) as unknown as IntervalPlanRecord;

function open(fields: Partial<EndDeviceRecord> = {}): void {
  const plans = { intervalMode: [plan(), plan(true), plan()], timerIndex: 1 };
  keepTree(gateway([device({ currentMode: 'M', doBack: true, ...plans, ...fields })]));
}

beforeEach(() => setTime('2026-06-01T08:00:00Z'));

it('a device keeps to its plan, and no interval plan is active beside it', () => {
  open({ pausedMode: 'T', mqId: '07-1/6/2026', susFlag: true });
  onActivateTimerModeRes({ ...answer, timerIndex: 2, tcwpf: 1 });
  const free = { doBack: false, susFlag: false, pausedMode: '', mqId: '' };
  expect(lawn()).toMatchObject({ currentMode: 'T', timerIndex: 2, tcwpf: 1, ...free });
  expect(lawn().intervalMode.some(({ act }) => act)).toBe(false);
  onActivateTimerModeRes(answer);
  expect(lawn().timerIndex).toBe(2);
});

it.each([
  ['nobody waits for', undefined, 1],
  ['comes late', { late: true }, 1],
  ['comes in time', {}, 0],
])('an answer that %s and doesn’t name its seven-day plan: %#', (_, own, lists) => {
  open();
  onActivateTimerModeRes(answer, own as Sent);
  expect(sentCommands()).toHaveLength(lists);
});

const date = { Y: 2026, X: 6, Z: 3 };
it.each([
  ['after an instant watering', { prevMode: 'I,0,2,7' }, { planIndex: -2 }, 'I', [true, true, true]],
  ['after one, with a date', { prevMode: 'I,0,2' }, { planIndex: 0, Y: 2026, X: 5, Z: 1 }, 'I', [true, true, true]],
  ['one more', { doBack: false }, { planIndex: 2, ...date }, 'I', [false, true, true]],
  ['of an older gateway', { doBack: false }, {}, 'I', [true, true, false]],
  [
    'one more, with a mark left over',
    { currentMode: 'I', prevMode: 'I,0' },
    { planIndex: 2, ...date },
    'I',
    [false, true, true],
  ],
  ['after a pause', { prevMode: 'N', pausedMode: 'I' }, { planIndex: -3 }, 'I', [false, true, false]],
  ['one less', { doBack: false }, { planIndex: 1, updateIntervalFlag: true }, 'M', [false, false, false]],
  ['a deleted one', { doBack: false }, { planIndex: 1, updateIntervalFlag: true, delFlag: true }, 'M', [false, false]],
] as [string, Partial<EndDeviceRecord>, Partial<ServerEvents['activateIntervalMode-res']>, string, boolean[]][])(
  'interval plans: %s',
  (_, fields, reply, mode, active) => {
    open(fields);
    onActivateIntervalModeRes({ ...answer, ...reply });
    expect(lawn()).toMatchObject({ currentMode: mode, pausedMode: '', doBack: false });
    expect(lawn().intervalMode.map(({ act }) => act)).toEqual(active);
    if (reply.planIndex === 2) expect(lawn().intervalMode[2]).toMatchObject(date);
  },
);

it('the server’s list tells whether the other plans are still paused when one of them is switched off', () => {
  open({ currentMode: 'N', pausedMode: 'I' });
  onActivateIntervalModeRes({ ...answer, planIndex: 1, updateIntervalFlag: true });
  expect(sentCommands()).toEqual(['getAllDevices']);
});

it('a refusal tells why where it was asked, and shows a gateway that is offline', () => {
  open();
  onActivateDelayModeRes({ ...answer, result: 'gOffline' });
  expect(popUps.length).toBe(0);
  onActivateDelayModeRes({ ...answer, result: 'gOffline' }, { command: 'activateDelayMode' } as Sent);
  expect([lawn().currentMode, gatewayOf(GATEWAY)!.status, popUps.length]).toEqual(['M', 'Not connected', 1]);
});
