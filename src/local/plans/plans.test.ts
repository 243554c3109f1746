import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { device, GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { addGateway, type TestGateway } from '@fixtures/home-gateway';
import { answer, texts, titles, told } from '@fixtures/pop-ups';
import { lastPayload, sentCommands, sentPayloads } from '@fixtures/socket';
import { jump, setTime, settled, wait } from '@fixtures/time';
import { selectDevice } from '@/app/garden/shown';
import { dispatch } from '@/app/link/link';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { localEvents } from '@/local-server-events';
import { findKnown, keepFoundGateway } from '@/local/link/found-gateways';
import { localGateway } from '@/local/link/gateway';
import { keepGateway } from '@/local/link/gateway-record';
import { layLocalLimits, setLocalAbilities } from '@/local/values';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { editing } from '@/plans/editor/editing';
import { modeActions } from '@/plans/modes/mode-actions';
import { planAt } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import type { HomeSchedule } from '@/protocol/local';
import { ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord, GatewayStatus, InstantModeRecord, WateringSlot } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { directPlans, keepDirectPlan, watchDirectWaterings } from './direct-plans';
import { followServer } from './follow-server';
import { instant, prepareInstant, refreshInstant, sendInstantChoice, toggleReturn } from './instant-watering';
import { takeOverPlans } from './plan-actions';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noPlans, planFields, type LocalPlanFields, type LocalPlans } from './plan-records';
import { deleteMonthPlan, sendPlan } from './send-plan';
import { resumeAll, suspendAll } from './suspend';

vi.mock('@/phone/tcp', () => import('@fixtures/home-gateway'));

let testGateway: TestGateway;

beforeAll(async () => {
  setLocalAbilities();
  layLocalLimits();
  takeOverPlans();
  keepFoundGateway(`${GATEWAY}:10.0.0.2:9000`);
  await findKnown(GATEWAY);
});

beforeEach(() => {
  setTime('2024-07-01T10:00:00Z');
  testGateway = addGateway('10.0.0.2', { id: GATEWAY });
});

afterEach(() => {
  testGateway.hangUp();
  directPlans.clear();
});

/** Devices "A", "B" and so on, the first one open, at a gateway whose clock shows 5 March 2024, 09:30:07. */
function garden(...fields: Partial<EndDeviceRecord>[]): EndDeviceRecord[] {
  const devices = fields.map((more, at) =>
    device({ macaddr: 'ABCDEFGH'[at], name: 'ABCDEFGH'[at], ...noPlans(), ...more }),
  );
  keepTree(gateway(devices, { _id: 'key' }));
  keepGateway({ gId: GATEWAY, ver: '', name: '', localtime: testGateway.localtime }, []);
  selectDevice(devices[0]);
  return localGateway.value!.pendravel!;
}

const week = (...Mo: WateringSlot[]) => ({ name: 'Lawn', Mo, Tu: [], We: [], Th: [], Fr: [], Sa: [], Su: [] });
const early = { H: 6, M: 0, D: 10 };
const dated = { ...early, Y: 2024, X: 3, Z: 6 };
const everyThird = { interval: 3, Y: 2024, X: 3, Z: 1, slot: [early] };
const tenMinutes = { action: true, duration: 10, Y: 2024, X: 3, Z: 5, H: 9, M: 0 };
const monthPlan = () => decodePlan({ mode: 'Y', monthMode: { month: 3, slot: ['6,0,10'] } });
const eco = (on: number, off = 2) => ({ status: true, on: { minutes: on }, off: { minutes: off } });

const orders = () => testGateway.heard.filter((text) => text.includes('PnWkMode'));
const succeed = (event: ServerEvent, tMacaddr: string) =>
  dispatch(localEvents, event, { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr });

/** The record of "A" once the server has listed it so. */
function listBrings(fields: Partial<EndDeviceRecord>): EndDeviceRecord {
  const nexora = [gateway([device({ macaddr: 'A', ...noPlans(), ...fields })], { _id: 'key' })];
  dispatch(localEvents, 'getAllDevices-res', { device: { nexora }, GTimeStamps: [], dT: 0 } as never);
  return localGateway.value!.pendravel![0];
}

/** The gateway tells what "A" does. */
const gatewayTells = (sch: HomeSchedule): void =>
  keepGateway({ gId: GATEWAY, ver: '', name: '', localtime: testGateway.localtime }, [
    { id: 'A', name: 'A', link: true, batlvl: 2000, siglvl: 40, sch },
  ]);

async function confirm(ms = 0): Promise<void> {
  await answer(true);
  await vi.advanceTimersByTimeAsync(ms);
}

function add(hour: number, min: number, minutes: number | null): boolean {
  Object.assign(draft.value!.entry, { start: { hour, min }, time: { minutes } });
  return addSlot();
}

type Slot = Parameters<typeof add>;

it.each<[what: string, mode: PlanMode, pulse: number, slots: Slot[], refusal?: string]>([
  ['the present minute', 'D', 0, [[9, 30, 5]]],
  ['the minute before', 'D', 0, [[9, 29, 5]], Lan.invalidDateTimeMsg],
  ['two on a date at one time', 'D', 0, [[11, 0, 5], [11, 0, 5]]],
  ['no duration in a week', 'T', 0, [[6, 0, 0]], Lan.emptyDur],
  ['no duration on odd days', 'O', 0, [[6, 0, null]], Lan.invalidDur1],
  ['99 pulses', 'I', 2, [[0, 0, 196], [12, 0, 2]]],
  ['100 pulses', 'I', 2, [[0, 0, 196], [12, 0, 3]], Lan.maxSlot],
])('a slot is checked as it is added: %s', (_, mode, pulse, slots, refusal) => {
  garden({});
  openEditor(mode);
  if (pulse) draft.value!.eco = eco(pulse);
  expect(slots.every((slot) => add(...slot))).toBe(!refusal);
  expect(told() ?? '').toContain(refusal ?? '');
}); // prettier-ignore

it('eco times are raised to their least, and pulses that were refused are refused at Activate too', async () => {
  garden({});
  openEditor('O');
  add(23, 50, 5);
  draft.value!.eco = eco(1, 5);
  for (const step of [editing.ecoChanged!, editing.finish!]) {
    step();
    await settled();
    expect(told()).toContain(Lan.checkLastSlot);
    await answer();
  }
  expect([draft.value!.eco.on.minutes, orders()]).toEqual([2, []]);
});

it('stored eco times below the least go out as the editor shows them', async () => {
  const pulses = { eco: true, ecoOn: 1, ecoOff: 1 };
  const [, running] = garden(
    planFields('O', { date: true, slot: [{ ...early, D: 2 }], ...pulses }),
    planFields('M', { action: true, duration: 3, ...pulses }),
  );
  openEditor('O', 0);
  add(7, 0, 1);
  editing.finish!();
  await confirm();
  prepareInstant(running);
  void sendInstantChoice(running);
  await settled();
  expect(orders()[0]).toContain('["6,0,1,1,2,1,1","6,2,1,2","7,0,1,');
  expect(orders()[1]).toContain('["9,30,1,1,3,1,1","9,32,1","9,34,1,2"]');
});

it.each<[string, WateringSlot]>([
  ['seconds', { H: 6, M: 0, D: 0, S: 30 }],
  ['a volume', { H: 7, M: 0, volExp: 20, fsDur: 30 }],
])('a stored plan with %s is neither edited nor sent', async (_, slot) => {
  const [lawn] = garden(planFields('I', { ...everyThird, slot: [slot] }));
  openEditor('I', 0);
  modeActions.I.activate(lawn, 0);
  await settled();
  expect(texts()).toEqual([words.wholeMinutesOnly, words.wholeMinutesOnly]);
  expect([draft.value, orders()]).toEqual([undefined, []]);
});

it('a stored plan with more pulses than can travel is not sent in part', async () => {
  const pulsed = { slot: [{ ...early, D: 300 }], eco: true, ecoOn: 2, ecoOff: 2 };
  const [lawn] = garden(planFields('I', { ...everyThird, ...pulsed }));
  modeActions.I.activate(lawn, 0);
  await settled();
  expect(told()).toContain(Lan.maxSlot);
  await confirm();
  expect(orders()).toEqual([]);
});

it('a seven-day plan travels with the position of the one that was edited, also a second time', async () => {
  const [first, second] = [week(early), week()].map((plan) => planFields('T', plan).timerMode[0]);
  garden({ timerMode: [first, second] });
  openEditor('T', 1);
  add(7, 0, 5);
  editing.finish!();
  await confirm();
  expect(orders()[0]).toContain('"timerIndex":1,"timer":[["7,0,5"]');
  expect(draft.value).toBeUndefined();

  openEditor('T', 0);
  add(8, 0, 5);
  editing.finish!();
  await confirm();
  expect(orders()[1]).toContain('"timerIndex":1,"timer":[["7,0,5","8,0,5"]');
});

it.each<[what: string, mode: PlanMode, plan: Partial<EndDeviceRecord>, isDirect: boolean, road: string]>([
  ['a month plan in force', 'Y', monthPlan(), false, 'delPnWkMode'],
  ['a month plan beside the one in force', 'Y', { ...monthPlan(), currentMode: 'D' }, false, 'deleteMonthTimer'],
  ['a stored seven-day plan', 'T', planFields('T', week(early)), false, 'removeTimer'],
  ['a direct seven-day plan', 'T', planFields('T', week(early)), true, 'deleteActivatedTimer'],
  ['a stored calendar plan', 'D', planFields('D', { slot: [{ ...dated, e: false }] }), false, 'deleteCalendarTimer'],
  ['a direct calendar plan', 'D', planFields('D', { slot: [{ ...dated, e: false }] }), true, 'deactCalendarTimer'],
  ['a direct odd-even plan', 'O', planFields('O', { date: true, slot: [early] }), true, 'deactOddEvenTimer'],
  ['a direct interval plan', 'I', planFields('I', everyThird), true, 'deactIntervalTimer'],
])('a deletion hits no other plan: %s', async (_, mode, plan, isDirect, road) => {
  const [lawn] = garden(plan);
  if (isDirect) keepDirectPlan(lawn, { ...noPlans(), ...plan });
  modeActions[mode].remove(lawn, 0);
  await confirm();
  const commands = sentCommands().filter((command) => command !== 'getAllDevices');
  expect([...commands, ...orders().map((text) => (JSON.parse(text) as { head: string }).head)]).toEqual([road]);
});

it.each<[what: string, doing: Partial<EndDeviceRecord>, question: string | undefined]>([
  ['in force', { currentMode: 'I' }, Lan.replacePlan],
  [
    'that a watering has interrupted',
    { ...planFields('M', tenMinutes), doBack: true, prevMode: 'I,0,1' },
    Lan.replacePlan,
  ],
  ['that is only stored', { currentMode: 'T' }, undefined],
])('an interval plan ends another one %s only if the user agrees', async (_, doing, question) => {
  const act = doing.currentMode === 'I';
  const plans = [7, 8].map((H) => ({ name: '', ...everyThird, slot: [{ H, M: 0, D: 5 }], act, wType: 'd' }));
  const [lawn] = garden({ ...doing, intervalMode: plans as EndDeviceRecord['intervalMode'] });
  for (const agrees of question ? [false, true] : []) {
    modeActions.I.activate(lawn, 0);
    await settled();
    expect(told()).toBe(question);
    await answer(agrees);
    expect(popUps).toHaveLength(agrees ? 1 : 0);
  }
  if (!question) modeActions.I.activate(lawn, 0);
  await answer({ Y: 2024, X: 3, Z: 7 });
  expect(orders()[0]).toContain('"intervalMode":{"interval":3,"Y":2024,"X":3,"Z":7,"slot":["7,0,5"]}');
});

it('a plan that the gateway has taken soon stands beside the stored ones, and can be deleted like them', async () => {
  const { timerMode } = planFields('T', week(early));
  garden({ timerMode });
  void sendPlan('A', 'O', { date: true, slot: [early] });
  await confirm();
  expect(sentCommands()).toEqual(['getAllDevices']);

  const shown = listBrings({ ...planFields('O', { date: true, slot: [early] }), timerMode });
  modeActions.O.remove(shown, 0);
  await confirm();
  expect([shown.timerMode.length, sentCommands().at(-1)]).toEqual([1, 'deleteOddEvenTimer']);
});

const pulsed = { eco: true, ecoOn: 4, ecoOff: 2 };
const typedPlans: Partial<LocalPlans> = {
  T: { ...week(early), ...pulsed },
  D: { slot: [{ ...dated, e: false }], ...pulsed },
  O: { date: true, slot: [early], ...pulsed },
  I: { ...everyThird, ...pulsed },
  Y: { ...monthPlan().monthMode![0], ...pulsed },
};

/** A plan as the server tells of it, once it has heard of it from the gateway. */
const asHeard = (mode: PlanMode): LocalPlanFields =>
  decodePlan({ mode, ...encodePlan(mode, typedPlans[mode] as never, { firmware: 30140, month: 3 }) });

it.each(Object.keys(typedPlans) as PlanMode[])(
  'a plan of mode %s is shown as it was typed, also once the server has it',
  async (mode) => {
    garden({});
    void sendPlan('A', mode, typedPlans[mode] as never);
    await confirm();
    for (const brought of [asHeard(mode), { ...asHeard(mode), currentMode: 'N' as const }]) {
      expect(planAt(listBrings(brought), mode, 0)).toMatchObject(typedPlans[mode]!);
      expect(directPlans.has('A')).toBe(false);
    }
  },
);

it('a new name of a plan stays while the server still has the old one, until another phone changes the plan', async () => {
  const stored = planFields('T', { ...week(early), ...pulsed, name: 'Plan 1' });
  garden(stored);
  void sendPlan('A', 'T', typedPlans.T!);
  await confirm();
  const renamed = { ...asHeard('T').timerMode[0], name: 'Front' };
  const names = [stored, asHeard('T'), asHeard('T'), { ...asHeard('T'), timerMode: [renamed] }].map(
    (brought) => listBrings(brought).timerMode[0].name,
  );
  expect(names).toEqual(['Lawn', 'Lawn', 'Lawn', 'Front']);

  const requests = sentCommands().length;
  succeed('adjustSevenDayDuration-res', 'A');
  expect(sentCommands().slice(requests)).toEqual(['getAllDevices', 'getAllDevices']);
});

const renamed = (name: string) => planFields('T', { ...typedPlans.T!, name });

it.each<[deed: string, told: LocalPlanFields[], answer: ServerEvent, last: LocalPlanFields, name: string]>([
  ['renamed it', [renamed('Plan 1')], 'addOrEditTimer-res', renamed('Front'), 'Front'],
  ['given its old name back', [renamed('Plan 1'), asHeard('T')], 'addOrEditTimer-res', renamed('Plan 1'), 'Plan 1'],
  ['stored another plan', [renamed('Plan 1'), asHeard('T')], 'saveMonthTimer-res', asHeard('T'), 'Lawn'],
])(
  'a plan that was renamed here has the right name after another phone has %s',
  async (_, told, answer, last, name) => {
    garden(renamed('Plan 1'));
    void sendPlan('A', 'T', typedPlans.T!);
    await confirm();
    for (const brought of told) expect(listBrings(brought).timerMode[0].name).toBe('Lawn');
    succeed(answer, 'A');
    expect(listBrings(last).timerMode[0].name).toBe(name);
  },
);

it.each<[what: string, before: LocalPlanFields, seconds: number]>([
  ['it tells of that in another form', renamed('Plan 1'), 6],
  ['it has had time to hear of that', asHeard('T'), 41],
])(
  'a name that comes while this phone sleeps shows, though the plan was renamed here: %s',
  async (_, before, seconds) => {
    garden(before);
    const beat = effectScope();
    beat.run(followServer);
    void sendPlan('A', 'T', typedPlans.T!);
    await confirm();
    listBrings(before);
    const requests = sentCommands().length;
    await wait(seconds);
    expect(sentCommands().length).toBeGreaterThan(requests);

    expect(listBrings(asHeard('T')).timerMode[0].name).toBe('Lawn');
    expect(listBrings(renamed('Front')).timerMode[0].name).toBe('Front');
    beat.stop();
  },
);

it("the stored plans outlast a month plan that is deleted, and are still the server's to delete", async () => {
  const stored = () => ({ ...monthPlan(), oddEvenMode: planFields('O', { date: true, slot: [early] }).oddEvenMode });
  const [lawn] = garden(stored());
  modeActions.Y.remove(lawn, 0);
  await confirm();
  expect(lawn).toMatchObject({ currentMode: 'N', monthMode: [], oddEvenMode: [{ date: true }] });

  // The server hasn't heard of it, so its list would bring the deleted plan back.
  expect(sentCommands()).toEqual([]);
  const shown = listBrings(stored());
  expect(shown).toMatchObject({ currentMode: 'N', oddEvenMode: [{ date: true }] });
  modeActions.O.remove(shown, 0);
  await confirm();
  expect(lastPayload('deleteOddEvenTimer')).toMatchObject({ sendToGFlag: false });
  succeed('deleteOddEvenTimer-res', 'A');
  expect(listBrings(monthPlan()).currentMode).toBe('N');
});

it('a month plan that is deleted stays away, whatever the gateway tells before the server has heard of it', async () => {
  const [lawn] = garden(monthPlan());
  modeActions.Y.remove(lawn, 0);
  await confirm();
  const manualMode = { ...tenMinutes, M: 30 };
  for (const sch of [{ mode: 'N' }, { mode: 'M', manualMode }, { mode: 'N' }] as const) {
    gatewayTells(sch);
    expect(lawn).toMatchObject({ currentMode: sch.mode, monthMode: [] });
  }
});

const stoppedInstant = () => planFields('M', { ...tenMinutes, action: false, duration: 0 });

it.each<[what: string, instant: Partial<InstantModeRecord>, onServer: Partial<EndDeviceRecord>, shown: unknown[]]>([
  ['is off', { M: 25, action: false }, stoppedInstant(), ['M', false, 1, false]],
  ['has run out unheard', {}, stoppedInstant(), ['M', false, 1, false]],
  ['has run out, and the server still has its plan', {}, { currentMode: 'T' }, ['M', false, 1, true]],
  ['still runs', { M: 25 }, stoppedInstant(), ['M', true, 1, true]],
  ['still runs in pulses', { eco: true, ecoOn: 2, ecoOff: 10 }, stoppedInstant(), ['M', true, 1, true]],
])('a list meets a direct instant watering that %s', (_, more, onServer, shown) => {
  keepDirectPlan(garden({})[0], planFields('M', { ...tenMinutes, ...more }));
  const { currentMode, manualMode, timerMode } = listBrings({
    ...onServer,
    timerMode: planFields('T', week()).timerMode,
  });
  expect([currentMode, manualMode[0].action, timerMode.length, directPlans.has('A')]).toEqual(shown);
});

it.each<[what: string, told: Partial<InstantModeRecord>]>([
  ['has ended', { action: false, duration: 0 }],
  ['has ended unheard', {}],
  ['goes on', { M: 25 }],
])('a paused device comes back with the others also after a watering by hand that %s', async (_, more) => {
  const paused = {
    ...planFields('M', { ...tenMinutes, action: false, duration: 0, H: 8 }),
    susFlag: true,
    susMode: 'T',
  };
  garden({ ...paused, timerMode: planFields('T', week(early)).timerMode });
  gatewayTells({ mode: 'M', manualMode: { ...tenMinutes, ...more } });
  void resumeAll();
  await confirm(400);
  expect(lastPayload('activateTimerMode')).toMatchObject({ tId: 'A', timerIndex: 0 });
});

it('without the server only a direct plan hides the stored ones, and a direct watering ends with its time', async () => {
  const [lawn] = garden(planFields('T', week(early)));
  localGateway.value!.status = 'Not connected';
  const send = async (...plan: Parameters<typeof sendPlan>) => {
    void sendPlan(...plan);
    await settled();
    return [lawn.currentMode, lawn.timerMode.length];
  };
  expect(await send('A', 'M', { ...tenMinutes, M: 30 })).toEqual(['M', 1]);
  expect(await send('A', 'O', { date: true, slot: [early] })).toEqual(['O', 0]);
  expect(await send('A', 'M', { ...tenMinutes, M: 30 })).toEqual(['M', 1]);

  const beat = effectScope();
  beat.run(watchDirectWaterings);
  for (const [minutes, isOn] of [[9, true], [3, false]] as const) {
    jump(minutes * 60);
    await nextTick();
    expect(lawn.manualMode[0].action).toBe(isOn);
  }
  beat.stop();
}); // prettier-ignore

it('a watering in pulses that another phone has begun goes on when the gateway is read in a pause', () => {
  const [lawn] = garden(planFields('M', { ...tenMinutes, eco: true, ecoOn: 2, ecoOff: 10 }));
  gatewayTells({ mode: 'M', manualMode: tenMinutes });
  expect([lawn.manualMode[0].action, directPlans.has('A')]).toEqual([true, false]);
});

it.each<[GatewayStatus, isOn: boolean]>([
  ['Connected', true],
  ['Not connected', false],
])(
  "the end of another phone's watering is the server's to tell while that has the gateway: %s",
  async (status, isOn) => {
    const [lawn] = garden(planFields('M', tenMinutes));
    localGateway.value!.status = status;
    const beat = effectScope();
    beat.run(watchDirectWaterings);
    jump(60);
    await nextTick();
    expect(lawn.manualMode[0].action).toBe(isOn);
    beat.stop();
  },
);

it.each<[what: string, plans: Partial<EndDeviceRecord>, isTold: boolean]>([
  ['in force', planFields('T', week(early)), true],
  ['that would have come back', { currentMode: 'M', doBack: true, prevMode: 'I,0' }, true],
  ['paused', { susFlag: true, susMode: 'D' }, false],
  ['stored', { timerMode: planFields('T', week(early)).timerMode }, false],
])('says that an instant watering or stop has ended the plan: one %s', async (_, plans, isTold) => {
  garden(plans, plans);
  for (const [id, action] of [['A', true], ['B', false]] as const) {
    void sendPlan(id, 'M', { ...tenMinutes, action });
    await settled();
    expect(String(told()).includes(words.planIsOff)).toBe(isTold);
  }
}); // prettier-ignore

it('without the server a stop says that a plan may be off, unless this page has started the watering', async () => {
  const [lawn] = garden({}, planFields('T', week(early)));
  gatewayTells({ mode: 'M', manualMode: { ...tenMinutes, M: 30 } });
  const stop = () => sendPlan('A', 'M', { ...tenMinutes, action: false, duration: 0 });
  void stop();
  await settled();
  expect(told()).toContain(words.planMayBeOff);

  void sendPlan('A', 'M', { ...tenMinutes, M: 30 });
  await settled();
  expect(lawn.manualMode[0].action).toBe(true);
  void stop();
  await settled();
  expect(told()).not.toMatch(/watering plan/);
});

it.each<[what: string, master: Partial<EndDeviceRecord>]>([
  ['that waits for its zone valves', { currentMode: 'Z', slaveV: ['B'] }],
  ['that another phone waters', { ...planFields('M', tenMinutes), doBack: true, prevMode: 'Z', onDuration: 9 }],
])('a master valve %s takes no order that would end its duty, but it can be closed', async (_, master) => {
  garden(master, {});
  void sendPlan('A', 'M', tenMinutes);
  void sendPlan('A', 'O', { date: true, slot: [early] });
  await settled();
  expect([texts(), orders()]).toEqual([Array(2).fill(`A: ${Lan.testErr9}`), []]);

  for (const [agrees, count] of [[false, 0], [true, 1]] as const) {
    void sendPlan('A', 'M', { ...tenMinutes, action: false });
    expect(told()).toContain(Lan.setMaster18);
    expect(told()).toContain(master.slaveV ? 'B' : '');
    await answer(agrees);
    expect(orders()).toHaveLength(count);
  }
}); // prettier-ignore

it.each<[what: string, master: Partial<EndDeviceRecord>, refusal: string]>([
  ['is out of reach', { status: 'Not connected' }, `B: ${Lan.testErr8}`],
  ['opens too late', { opGap: 300 }, Lan.masterValveErr3],
])('a zone valve is not watered while its master valve %s', async (_, fields, refusal) => {
  const [lawn] = garden({}, { currentMode: 'Z', slaveV: ['A'], opGap: 15, clGap: 15, ...fields });
  Object.assign(instant, { action: true, duration: '3' });
  void sendInstantChoice(lawn);
  await settled();
  expect([told(), orders()]).toEqual([expect.stringContaining(refusal), []]);
});

it.each<[what: string, order: () => Promise<boolean>]>([
  ['a start', () => sendPlan('A', 'M', tenMinutes)],
  ['a stop', () => sendPlan('A', 'M', { ...tenMinutes, action: false })],
  ['a plan', () => sendPlan('A', 'O', { date: true, slot: [early] })],
  ['a deletion', () => deleteMonthPlan('A')],
])('%s goes out to a device that is out of reach, but is not told as done', async (what, order) => {
  garden({ ...(what === 'a deletion' && monthPlan()), status: 'Not connected' });
  void order();
  if (what === 'a deletion') await answer(true);
  await settled();
  expect([orders().length, titles(), texts()]).toEqual([1, [Lan.note], [Lan.pnOffline]]);
});

it("the end of a direct instant watering asks for the server's list, a pause of its pulses does not", () => {
  keepDirectPlan(garden({})[0], planFields('M', tenMinutes));
  const asked = ([1, 0] as const).map((isFakeOff) => {
    dispatch(localEvents, 'wateringOff', { gId: GATEWAY, tId: 'A', isFakeOff });
    return [...sentCommands()];
  });
  expect(asked).toEqual([[], ['getAllDevices']]);
});

it('only the first activation by the server says how a plan is stopped', () => {
  const [lawn] = garden({ timerMode: planFields('T', week(early)).timerMode });
  const texts = [1, 2].map(() => {
    modeActions.T.activate(lawn, 0);
    succeed('activateTimerMode-res', 'A');
    return told();
  });
  expect(texts).toEqual([`Lawn has been activated. ${words.pauseWatering2}`, 'Lawn has been activated.']);
});

it.each<[what: string, minutes: number | null, pulse: number, refusal?: string]>([
  ['no number', null, 0, Lan.invalidDur1],
  ['a whole day', 1440, 0, Lan.invalidDur2],
  ['nothing', 0, 0, Lan.invalidDur3],
  ['the longest', 1439, 0],
  ['pulses over the duration', 5, 10, Lan.invalidEco1],
  ['pulses over the day', 1000, 10, Lan.totalEcoErr],
  ['100 pulses', 200, 2, Lan.totalSlotErr],
  ['99 pulses', 198, 2],
])('instant watering for a time that makes sense: %s', async (_, minutes, pulse, refusal) => {
  const [lawn] = garden({});
  Object.assign(
    instant,
    { action: true, duration: 'Self-defined', ownTime: { minutes } },
    pulse && { eco: eco(pulse, pulse) },
  );
  void sendInstantChoice(lawn);
  await settled();
  expect(told()).toContain(refusal ?? 'Watering will start in 15 seconds.');
  expect(orders()).toHaveLength(refusal ? 0 : 1);
});

it('an empty battery keeps a valve closed, but never open', async () => {
  const [lawn] = garden({ battery: 1309 });
  Object.assign(instant, { action: true, eco: eco(2) });
  await sendInstantChoice(lawn);
  expect(JSON.stringify(told())).toContain('too low to operate the valve');
  popUps[0].close();

  instant.action = false;
  void sendInstantChoice(lawn);
  await settled();
  expect(orders()[0]).toContain('"action":false,"duration":0,"Y":2024,"X":3,"Z":5,"H":9,"M":30,"eco":true}');
});

it('the instant switch is on only for a device that waters so, and the return is asked only under a plan', () => {
  const [running, planned] = garden(planFields('M', { action: true, duration: 12 }), { ...monthPlan(), total: -1 });
  prepareInstant(running);
  refreshInstant(running);
  expect(instant).toMatchObject({
    action: true,
    duration: 'Self-defined',
    ownTime: { minutes: 12 },
    offersReturn: false,
  });
  prepareInstant(planned);
  expect(instant).toMatchObject({ action: false, duration: '5' });

  instant.action = true;
  refreshInstant(planned);
  toggleReturn(planned);
  expect([instant.offersReturn, instant.wantsReturn, told()]).toEqual([true, false, Lan.noDoBack]);
});

it('a pause leaves out master valves, direct plans, volumes and several runs, names what goes on, and marks only its own', async () => {
  const devices = garden(
    planFields('T', week(early)),
    {},
    { currentMode: 'Z' },
    { ...planFields('M', { action: true, duration: 10 }), doBackSwitch: true },
    { ...monthPlan(), status: 'Not connected' },
    planFields('M', { action: false, duration: 0 }),
    planFields('M', { action: true, duration: 0, wType: 'v', volExp: 40 }),
    planFields('M', { action: true, duration: 20, multi: true }),
  );
  keepDirectPlan(devices[1], monthPlan());
  void suspendAll();
  await confirm(800);
  expect(sentPayloads().slice(1)).toMatchObject([
    { tId: 'A', action: false, duration: 0, Z: 5, H: 9, M: 30, eco: false, susFlag: true, susMode: 'T' },
    { tId: 'D', susMode: 'M,10,false,1,1,true' },
  ]);
  for (const id of 'AFD') succeed('activateManualMode-res', id);
  await settled();
  expect(devices.filter(({ susFlag }) => susFlag).map(({ name }) => name)).toEqual(['A', 'D']);
  expect(texts()).toEqual([
    'Watering goes on, as it cannot be paused from here: B, E, G, H. All others have been paused.',
  ]);
});

it('a pause names what the other page has paused for a time, and takes a plan that has outlived an older pause', async () => {
  const ofOtherPage = { currentMode: 'N', pausedMode: 'T', pauseDur: 6 } as const;
  garden(
    { ...planFields('T', week(early)), susFlag: true, susMode: 'M,5,false,1,1,true' },
    ofOtherPage,
    { ...ofOtherPage, pauseDur: ENDLESS_PAUSE },
    { ...ofOtherPage, ...planFields('M', tenMinutes), pausedMode: 'T' },
    { ...planFields('M', tenMinutes), doBack: true, prevMode: 'Z', onDuration: 9 },
  );
  void suspendAll();
  await confirm(800);
  expect(sentPayloads()).toMatchObject([{ tId: 'A', susMode: 'T' }]);
  succeed('activateManualMode-res', 'A');
  await settled();
  expect(texts()).toEqual([
    'Watering goes on, as it cannot be paused from here: B, D, E. All others have been paused.',
  ]);
});

it.each<[what: string, susMode: string, fields: Partial<EndDeviceRecord>]>([
  ['a plan by volume without its flow meter', 'O', { ...planFields('O', { date: true, slot: [] }), fms: 'off' }],
  ['a watering with an empty battery', 'M,5,false,1,1,true', { battery: 1 }],
])('the end of a pause does not bring back %s', async (_, susMode, fields) => {
  const [lawn] = garden({ ...fields, currentMode: 'M', susFlag: true, susMode });
  if (lawn.oddEvenMode[0]) lawn.oddEvenMode[0].wType = 'v';
  void resumeAll();
  await confirm(800);
  expect([sentCommands(), told()]).toEqual([[], 'The pause goes on, as it cannot be ended from here: A.']);
});

it.each<[susMode: string, plans: Partial<EndDeviceRecord>, command: string, order: object]>([
  ['T', { timerIndex: 2 }, 'activateTimerMode', { timerIndex: 2 }],
  ['Y', monthPlan(), 'activateMonthMode', {}],
  ['D', { delayMode: [true, true, false].map((e) => ({ ...dated, e })) }, 'activateDelayMode', { delayModeIndex: 2 }],
  ['I', planFields('I', everyThird), 'activateIntervalMode', { planIndex: 0, Y: 2024, X: 3, Z: 1 }],
  [
    'M,10,true,3,2,false',
    {},
    'activateManualMode',
    { action: true, duration: 10, eco: true, ecoOn: 3, ecoOff: 2, H: 9 },
  ],
])(
  'a device paused as %s comes back, and one with nothing left is named, not waited for',
  async (susMode, plans, command, order) => {
    const paused = { currentMode: 'M', susFlag: true } as const;
    const [lawn] = garden(
      { ...plans, ...paused, susMode },
      { ...paused, susMode: 'D', delayMode: [{ ...dated, e: true }] },
    );
    void resumeAll();
    await confirm(800);
    expect([sentCommands(), lastPayload(command as never)]).toMatchObject([[command], order]);
    succeed(`${command}-res` as ServerEvent, 'A');
    await settled();
    expect([lawn.susFlag, overlayText.value]).toEqual([false, undefined]);
    expect(texts()).toEqual(['The pause goes on, as it cannot be ended from here: B. All others have been resumed.']);
  },
);

it('a series with a failure in it is not told as a success', async () => {
  garden(monthPlan(), monthPlan());
  void suspendAll();
  await confirm(800);
  dispatch(localEvents, 'activateManualMode-res', { result: 'tNotMatch', gMacaddr: GATEWAY, tMacaddr: 'A' });
  succeed('activateManualMode-res', 'B');
  await settled();
  expect(titles()).toEqual([Lan.errorTitle]);
});
