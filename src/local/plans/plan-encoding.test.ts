import { expect, it } from 'vitest';
import type { HomeSchedule } from '@/protocol/local';
import type { DurationSlot } from '@/protocol/records';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noPlans, planFields, type LocalEco, type LocalPlans } from './plan-records';

const week = { Mo: [], Tu: [], We: [], Th: [], Fr: [], Sa: [], Su: [] };
const year = {
  Jan: [],
  Feb: [],
  Mar: [],
  Apr: [],
  May: [],
  Jun: [],
  Jul: [],
  Aug: [],
  Sep: [],
  Oct: [],
  Nov: [],
  Dec: [],
};
const early: DurationSlot = { H: 6, M: 5, D: 20 };
const start = { Y: 2024, X: 3, Z: 5 };
const odd = { date: false, slot: [early] };

const plans: { [Mode in keyof LocalPlans]: [plan: LocalPlans[Mode], body: HomeSchedule] } = {
  T: [
    { name: 'Timer', ...week, Mo: [early] },
    { timerIndex: 0, timer: [['6,5,20'], [], [], [], [], [], []] },
  ],
  D: [{ slot: [{ ...start, ...early, e: false }] }, { delayMode: ['24,3,5,6,5,20'] }],
  O: [odd, { oddEvenMode: { date: false, slot: ['6,5,20'] } }],
  I: [{ interval: 3, ...start, slot: [early] }, { intervalMode: { interval: 3, ...start, slot: ['6,5,20'] } }],
  Y: [{ ...year, Mar: [early] }, { monthMode: { month: 3, slot: ['6,5,20'] } }],
  M: [
    { action: true, duration: 20, ...start, H: 6, M: 5, eco: false },
    { manualMode: { action: true, duration: 20, ...start, H: 6, M: 5, eco: false } },
  ],
};

it.each(Object.keys(plans) as (keyof LocalPlans)[])('a plan of mode %s travels to the gateway and back', (mode) => {
  const [plan, body] = plans[mode];
  // The order of the fields counts too.
  expect(JSON.stringify(encodePlan(mode, plan, { firmware: 30080, month: 3 }))).toBe(JSON.stringify(body));
  expect(decodePlan({ mode, ...body })).toEqual(planFields(mode, plan));
});

it('a gateway with older firmware takes, and tells, numbers', () => {
  const body = encodePlan('O', odd, { firmware: 30079, month: 3 });
  expect(body).toEqual({ oddEvenMode: { date: false, slot: [[6, 5, 20]] } });
  expect(decodePlan({ mode: 'O', ...body }).oddEvenMode).toMatchObject([odd]);
});

it.each<[what: string, slot: DurationSlot, eco: LocalEco, firmware: number, items: string[]]>([
  ['the last is shorter', { H: 6, M: 0, D: 12 }, { ecoOn: 5, ecoOff: 3 }, 30116, ['6,0,5', '6,8,5', '6,16,2']],
  ['marked', { H: 6, M: 0, D: 12 }, { ecoOn: 5, ecoOff: 3 }, 30117, ['6,0,5,1,12,5,3', '6,8,5', '6,16,2,2']],
  ['never longer than planned', { H: 6, M: 0, D: 3 }, { ecoOn: 5, ecoOff: 2 }, 30117, ['6,0,3,1,3,5,2,2']],
  ['past midnight', { H: 23, M: 50, D: 30 }, { ecoOn: 10, ecoOff: 10 }, 30116, ['23,50,10', '24,10,10', '24,30,10']],
  ['without sound times', { H: 6, M: 0, D: 2 }, { ecoOn: 0 }, 30116, ['6,0,1', '6,2,1']],
])('eco watering travels as its pulses: %s', (_, slot, eco, firmware, items) => {
  const body = encodePlan('O', { date: true, slot: [slot], eco: true, ...eco }, { firmware, month: 1 });
  expect(body.oddEvenMode.slot).toEqual(items);
});

it.each<[object | undefined, object]>([
  [undefined, noPlans()],
  [{ mode: 'Z' }, { ...noPlans(), currentMode: 'Z' }],
  [{ mode: 'I' }, { ...noPlans(), currentMode: 'I' }],
  [
    { mode: 'T', timer: [['6,5,20,1,20,5,10', 'x,1', '', 7, null, '24,0,5', '6,0,0'], null, 3] },
    planFields('T', { name: 'Timer', ...week, Mo: [early] }),
  ],
  [{ mode: 'D', delayMode: null }, planFields('D', { slot: [] })],
  [{ mode: 'Y', monthMode: { month: 0, slot: [] } }, planFields('Y', year)],
])('what a gateway leaves out, or damages, is no plan', (sch, fields) => {
  expect(decodePlan(sch)).toEqual(fields);
});
