import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { gateway as gatewayRecord, keepTree, device as record } from '@fixtures/garden';
import { addGateway, network, type TestGateway } from '@fixtures/home-gateway';
import { texts } from '@fixtures/pop-ups';
import { connectLink, linked, sentCommands } from '@fixtures/socket';
import { setTime, settled, wait } from '@fixtures/time';
import { TimeOutPeriod } from '@/app/link/commands';
import { dispatch } from '@/app/link/link';
import { overlayText } from '@/app/screen/overlay';
import { openPanel, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { warnOfLowBatteries } from '@/devices/live/battery';
import { linkStatus } from '@/devices/live/link-status';
import { watchMissingReports } from '@/devices/live/watering-reports';
import { directPlans, watchDirectWaterings } from '@/local/plans/direct-plans';
import { followGateway } from '@/local/plans/follow-gateway';
import { followServer } from '@/local/plans/follow-server';
import { noPlans, planFields } from '@/local/plans/plan-records';
import { withDirectPlans } from '@/local/plans/plan-replies';
import { deleteMonthPlan, sendPlan } from '@/local/plans/send-plan';
import { withAmendedLists } from '@/local/server/server-lists';
import { readSetting, writeSetting } from '@/phone/files';
import { batteryTooLow } from '@/plans/checks/valve-opening';
import type { ServerEvent } from '@/protocol/events';
import type { HomeDeviceInfo, HomeSchedule } from '@/protocol/local';
import type { EndDeviceRecord, GatewayRecord, InstantModeRecord } from '@/protocol/records';
import { serverEvents } from '@/server-events';
import { deviceOf, forgetDeviceList } from '@/services/account';
import { clockText } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { Lan, words } from '@/services/texts';
import { foundGateways, keepFoundGateway } from './found-gateways';
import { connectToFoundGateway, localDevice, localGateway, startLocalAccess } from './gateway';
import { keepKnownGateways } from './known-gateways';
import { askQuietly } from './link';

vi.mock('@/phone/tcp', () => import('@fixtures/home-gateway'));
vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

const [A, B, TWIN] = ['A', 'B', 'C'].map((digit) => digit.repeat(16));
const device = (id: string, more: Partial<HomeDeviceInfo> = {}): HomeDeviceInfo => ({
  id,
  name: id,
  link: true,
  batlvl: 2000,
  siglvl: 40,
  ...more,
});
const sch: HomeSchedule = { mode: 'D', wc: true, delayMode: ['24,3,5,6,30,10'] };
const oddDays = { date: false, slot: [{ H: 6, M: 0, D: 10 }] };
const evenDays = { ...oddDays, date: true };

/** Begins whatever a gateway is asked. */
const GREETING = '{"head":"getGwInfo"}';

const closeAll = () => [...popUps].forEach((popUp) => popUp.close());

let gateway: TestGateway;

beforeEach(async () => {
  setTime('2024-07-01T10:00:00Z');
  await writeSetting('gIdList', [A, B].join());
  gateway = addGateway('10.0.0.2', { id: A, devices: [device('t1', { sch }), device('t2', { name: '' })] });
  addGateway('10.0.0.3', { id: B, name: 'Greenhouse' });
  keepFoundGateway(`${A}:10.0.0.2:9000`);
  keepFoundGateway(`${B}:10.0.0.3:9000`);
  await startLocalAccess();
  gateway.heard.length = 0;
});

afterEach(async () => {
  network.forEach(({ hangUp }) => hangUp());
  network.clear();
  await vi.runAllTimersAsync();
  closeAll();
  forgetDeviceList();
  directPlans.clear();
});

it('reads the gateway and each of its devices, without any server', () => {
  expect(localGateway.value).toMatchObject({ macaddr: A, name: 'Gateway', _id: '', status: 'Not connected' });
  expect(linkStatus(localDevice('t1')!, localGateway.value)).toBe('Connected');
  expect(localGateway.value?.pendravel).toMatchObject([
    { macaddr: 't1', status: 'Connected', wc: true, currentMode: 'D', delayMode: [{ Y: 2024, X: 3, Z: 5, e: false }] },
    { macaddr: 't2', name: 'Pendravel', currentMode: 'N' },
  ]);
  expect([overlayText.value, texts()]).toEqual([undefined, []]);
});

it('takes a field only in its type, and a battery without a reading is not empty', async () => {
  const odd = { ver: 5, name: 7, batlvl: undefined, sch: { mode: 'N', fallAF: 'false' } };
  Object.assign(gateway, { ver: 30140, devices: [device('t9', odd as never)] });
  expect(await startLocalAccess()).toBe(true);
  const told = localDevice('t9')!;
  expect([localGateway.value?.gVer, told.name, told.tVer, told.fallAF]).toEqual([
    'G30140',
    'Pendravel',
    undefined,
    undefined,
  ]);
  warnOfLowBatteries([told]);
  expect([batteryTooLow(told)(), texts()]).toEqual([false, []]);
});

it("shows the gateway's own clock, in whatever zone the phone is, and the phone's when it has none", async () => {
  now.value += 60_000;
  expect(clockText(localGateway.value)).toBe('05/03/2024, Tue, 09:31');

  // Summer time begins.
  gateway.localtime = '20240305:103007';
  await askQuietly(A, () => Promise.resolve());
  expect(clockText(localGateway.value)).toBe('05/03/2024, Tue, 10:31');

  gateway.localtime = '20200101:000500';
  await startLocalAccess();
  expect(clockText(localGateway.value)).toBe('01/07/2024, Mon, 12:01');
});

it('goes over to another gateway, also to one without devices', async () => {
  expect(await connectToFoundGateway(foundGateways.value[1])).toBe(true);
  expect(localGateway.value).toMatchObject({ macaddr: B, name: 'Greenhouse', pendravel: [] });
});

it('a gateway that announces itself again is still the one on screen', async () => {
  keepFoundGateway(`${A}:10.0.0.2:9000`);
  expect([await connectToFoundGateway(foundGateways.value[0]), gateway.heard]).toEqual([false, []]);
});

it('a switch that is answered late leaves no device of the gateway before on screen', async () => {
  const other = addGateway('10.0.0.3', { id: B, devices: [device('t3')], held: [] });
  const switched = connectToFoundGateway(foundGateways.value[1]);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  openPanel('device');
  other.held![0]();
  expect([await switched, shownPanel.value]).toEqual([true, 'deviceList']);
});

it.each<[what: string, ask: () => Promise<boolean>]>([
  ['goes back to the one on screen', () => connectToFoundGateway(foundGateways.value[0])],
  ['gives an order', () => sendPlan('t1', 'O', evenDays)],
])('who chooses a silent gateway and then %s is not taken there later', async (_, ask) => {
  const other = addGateway('10.0.0.3', { id: B, devices: [device('t3')], held: [] });
  const switched = connectToFoundGateway(foundGateways.value[1]);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  void ask();
  other.held![0]();
  expect([await switched, localGateway.value?.macaddr]).toEqual([false, A]);
});

it('a plan never goes to a gateway that took over the address of another, but to its own at the new one', async () => {
  gateway.hangUp();
  const stranger = addGateway('10.0.0.2', { id: 'C'.repeat(16) });
  expect([await sendPlan('t1', 'O', evenDays), texts()]).toEqual([false, [words.gatewaySilent]]);

  network.set('10.0.0.9', gateway);
  keepFoundGateway(`${A}:10.0.0.9:9000`);
  void sendPlan('t1', 'O', evenDays);
  await settled();
  expect(localDevice('t1')?.currentMode).toBe('O');
  expect(new Set(stranger.heard)).toEqual(new Set([GREETING]));
});

it('a switch that reaches nobody says so, and the gateway on screen still gets its plans', async () => {
  network.delete('10.0.0.3');
  expect([await connectToFoundGateway(foundGateways.value[1]), texts()]).toEqual([false, [words.gatewaySilent]]);
  void sendPlan('t1', 'O', evenDays);
  await settled();
  expect([localGateway.value?.macaddr, localDevice('t1')?.currentMode]).toEqual([A, 'O']);
});

it('only gateways of the account are found, and one at its new address too', async () => {
  gateway.hangUp();
  network.delete('10.0.0.2');
  addGateway('10.0.0.9', { id: A, name: 'Moved' });
  keepFoundGateway(`${'D'.repeat(16)}:10.0.0.4:9000`);
  keepFoundGateway(':10.0.0.5:9000');
  keepFoundGateway(`${A}:10.0.0.9:9000`);
  network.delete('10.0.0.3');

  expect(await startLocalAccess()).toBe(true);
  expect(foundGateways.value.map(({ address }) => address)).toEqual(['10.0.0.2', '10.0.0.3', '10.0.0.9']);
  expect(localGateway.value?.name).toBe('Moved');
});

it('an order finds its gateway beside an address that has fallen silent, and fails after ten seconds without any', async () => {
  const silent = { id: A, amend: () => undefined };
  addGateway('10.0.0.2', silent);
  keepFoundGateway(`${A}:10.0.0.9:9000`);
  network.set('10.0.0.9', gateway);
  void sendPlan('t1', 'O', evenDays);
  await settled();
  expect(localDevice('t1')?.currentMode).toBe('O');
  closeAll();

  Object.assign(gateway, silent);
  void sendPlan('t1', 'O', oddDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  expect([texts(), overlayText.value]).toEqual([[words.gatewaySilent], undefined]);
});

it('remembers the gateways of an account, the newest first', async () => {
  await keepKnownGateways([A, 'E'.repeat(16), B]);
  expect(await readSetting('gIdList')).toBe(['E'.repeat(16), A, B].join());
});

it("a gateway of an account that has signed out comes after the present one's, also without any server", async () => {
  await keepKnownGateways([B]);
  await startLocalAccess();
  expect(localGateway.value?.macaddr).toBe(B);
});

it('a plan that the gateway has taken is the only one of its device', async () => {
  const sent = sendPlan('t1', 'O', evenDays);
  await settled();
  expect(gateway.heard).toEqual([
    GREETING,
    `{"sch":{"mode":"O","macaddr":"t1","oddEvenMode":{"date":true,"slot":["6,0,10"]}},"head":"setPnWkMode","gMacAddr":"${A}"}`,
  ]);
  expect(localDevice('t1')).toMatchObject(planFields('O', evenDays));
  expect(texts()).toEqual(['The plan for even days has been activated.']);
  closeAll();
  expect(await sent).toBe(true);
});

it.each<[name: string, isEdited: boolean, text: string]>([
  [' <b>Lawn</b> ', false, '<b>Lawn</b> has been activated.'],
  ['Lawn', true, 'Lawn has been changed and activated.'],
])('names the seven-day plan that is in force: %s', async (name, isEdited, text) => {
  void sendPlan('t1', 'T', { name, Mo: [], Tu: [], We: [], Th: [], Fr: [], Sa: [], Su: [] }, { isEdited });
  await settled();
  expect([localDevice('t1')?.timerMode[0].name, texts()]).toEqual([name.trim(), [text]]);
});

it('tells when an interval plan starts', async () => {
  void sendPlan('t1', 'I', { interval: 3, Y: 2024, X: 3, Z: 5, slot: oddDays.slot });
  await settled();
  expect(texts()).toEqual(['Interval Mode has been activated. Watering every 3 days, starting on 5-3-2024.']);
});

it('a plan that the gateway refuses changes nothing, and the user is told', async () => {
  gateway.result = 'Failed';
  expect(await sendPlan('t1', 'O', evenDays)).toBe(false);
  expect([localDevice('t1')?.currentMode, texts()]).toEqual(['D', [Lan.ofailtry]]);
});

it('an answer after the time-out still counts, and takes the message away', async () => {
  gateway.held = [];
  void sendPlan('t1', 'O', evenDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  expect([texts(), overlayText.value]).toEqual([[Lan.timeout], undefined]);

  gateway.held[0]();
  await settled();
  expect([localDevice('t1')?.currentMode, texts()]).toEqual(['O', ['The plan for even days has been activated.']]);
});

it('the late answer to one plan does not confirm the next', async () => {
  gateway.held = [];
  void sendPlan('t1', 'O', evenDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  void sendPlan('t2', 'O', oddDays);
  await settled();

  gateway.held[0]();
  await settled();
  expect(localDevice('t2')?.currentMode).toBe('N');
  gateway.held[1]();
  await settled();
  expect(localDevice('t2')?.oddEvenMode).toMatchObject([oddDays]);
});

it('a late answer is given up after a minute', async () => {
  gateway.held = [];
  const sent = sendPlan('t1', 'O', evenDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod + 60_000);
  gateway.held[0]();
  expect([await sent, localDevice('t1')?.currentMode, texts()]).toEqual([false, 'D', [Lan.timeout]]);
});

it('a lost connection ends the wait', async () => {
  gateway.held = [];
  const sent = sendPlan('t1', 'O', evenDays);
  await settled();
  gateway.hangUp();
  expect([await sent, texts(), overlayText.value]).toEqual([false, [Lan.timeout], undefined]);
});

const monthPlan = (slot: string): HomeSchedule => ({ mode: 'Y', monthMode: { month: 3, slot: [slot] } });

/** Lets the gateway tell a month plan, and the user delete it. */
async function deleteShownMonthPlan(): Promise<{ deleted: Promise<boolean> }> {
  gateway.devices[0].sch = monthPlan('6,0,10');
  await startLocalAccess();
  gateway.heard.length = 0;
  const deleted = deleteMonthPlan('t1');
  await settled();
  expect(gateway.heard).toEqual([]);
  return { deleted };
}

it('a month plan is deleted once the user says so', async () => {
  const { deleted } = await deleteShownMonthPlan();
  popUps[0].close(true);
  expect(await deleted).toBe(true);
  expect(gateway.heard.at(-1)).toBe(`{"head":"delPnWkMode","gMacaddr":"${A}","tMacaddr":"t1"}`);
  expect([localDevice('t1'), texts()]).toMatchObject([{ currentMode: 'N', monthMode: [] }, []]);
});

it.each<[what: string, sch: HomeSchedule, text: string]>([
  ['other times', monthPlan('7,0,10'), words.planChanged],
  ['another mode', { mode: 'T', timer: [] }, words.otherPlanActive],
  ['none', { mode: 'N' }, words.planGone],
])('a month plan is not deleted once its gateway keeps to one of %s', async (_, sch, text) => {
  const { deleted } = await deleteShownMonthPlan();
  gateway.devices[0].sch = sch;
  popUps[0].close(true);
  expect([await deleted, texts()]).toEqual([false, [text]]);
  expect(gateway.heard.join()).not.toContain('delPnWkMode');
});

it('a month plan whose deletion the user was told has failed is not deleted later', async () => {
  const { deleted } = await deleteShownMonthPlan();
  gateway.held = [];
  popUps[0].close(true);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  gateway.held[0]();
  expect([await deleted, texts()]).toEqual([false, [Lan.timeout]]);
  expect(gateway.heard.join()).not.toContain('delPnWkMode');
});

const switchboard = withAmendedLists(withDirectPlans(serverEvents));
const hear = (event: ServerEvent, message: object) => dispatch(switchboard, event, message as never);

/** The server's record of the gateway: its second device waters in pulses on even days, and stores another plan. */
function onServer(plans: Partial<EndDeviceRecord> = {}, more: Partial<GatewayRecord> = {}): GatewayRecord {
  const { timerMode } = planFields('T', { name: 'Stored', Mo: [], Tu: [], We: [], Th: [], Fr: [], Sa: [], Su: [] });
  const pulsed = planFields('O', { ...evenDays, eco: true, ecoOn: 5, ecoOff: 3 });
  const devices = [record({ macaddr: 't1', ...noPlans() }), record({ macaddr: 't2', ...pulsed, timerMode, ...plans })];
  return gatewayRecord(devices, { macaddr: A, _id: 'key', gVer: 'G30140', ...more });
}

const list = (...nexora: GatewayRecord[]) => hear('getAllDevices-res', { device: { nexora }, GTimeStamps: [], dT: 0 });
const plansOf = (id: string) => [localDevice(id)?.currentMode, localDevice(id)?.timerMode.length, directPlans.has(id)];

it.each<[what: string, slot: string[], plans: unknown[]]>([
  ['agrees', ['6,0,5,1,10,5,3', '6,8,5,2'], ['O', 1, false]],
  ['knows another plan', ['6,0,10'], ['O', 0, true]],
])("the server's plans stay only where it %s", async (_, slot, plans) => {
  directPlans.clear();
  keepTree(onServer());
  gateway.devices[1].sch = { mode: 'O', oddEvenMode: { date: true, slot } };
  await startLocalAccess();
  expect([localGateway.value?._id, plansOf('t2')]).toEqual(['key', plans]);
});

it("a direct plan outlasts the server's lists until one brings it", async () => {
  void sendPlan('t2', 'O', oddDays);
  await settled();
  list(onServer());
  hear('updateNexoraStatus', { gMacaddr: A, status: 'Connected', pendravel: onServer().pendravel });
  expect([plansOf('t2'), localDevice('t2')?.oddEvenMode[0].date]).toEqual([['O', 0, true], false]);

  list(onServer({ oddEvenMode: planFields('O', oddDays).oddEvenMode }));
  expect(plansOf('t2')).toEqual(['O', 1, false]);
});

it('the outlets of a device show the readings of the first one once their gateway is back', () => {
  const readings = { battery: 1900, status: 'Connected', signal: 60, tVer: 'T301014' } as const;
  const outlets = [readings, {}].map((fields, index) => record({ macaddr: `${TWIN}_${index + 1}`, ...fields }));
  list(gatewayRecord([], { macaddr: B }));
  hear('updateNexoraStatus', { gMacaddr: B, status: 'Connected', pendravel: outlets });
  expect(deviceOf(B, `${TWIN}_2`)).toMatchObject(readings);
});

it.each<[hasHeard: boolean, requests: number, plans: unknown[]]>([
  [true, 0, ['O', 1, false]],
  [false, 1, ['O', 0, true]],
])(
  'the server is asked again for the stored plans that a direct one hides; it has heard of that by then: %s',
  async (hasHeard, requests, plans) => {
    directPlans.clear();
    keepTree(onServer());
    page = effectScope();
    page.run(followServer);
    void sendPlan('t2', 'O', oddDays);
    await settled();
    list(onServer());
    const requestsIn = async (seconds: number) => {
      const before = sentCommands().length;
      await wait(seconds);
      return sentCommands().length - before;
    };
    expect([await requestsIn(4), await requestsIn(4)]).toEqual([0, 1]);

    const answer = () => list(onServer(hasHeard ? { oddEvenMode: planFields('O', oddDays).oddEvenMode } : {}));
    answer();
    expect(await requestsIn(30)).toBe(requests);
    answer();
    expect([await requestsIn(90), plansOf('t2')]).toEqual([0, plans]);
  },
);

it('the server is asked again only twice, also on a link that takes over a second to answer', async () => {
  directPlans.clear();
  keepTree(onServer());
  page = effectScope();
  page.run(followServer);
  connectLink.mockImplementation(() => {
    linked.value = false;
    setTimeout(() => {
      linked.value = true;
      list(onServer());
    }, 1200);
  });
  void sendPlan('t2', 'O', oddDays);
  await wait(120);
  connectLink.mockReset();
  expect(sentCommands()).toEqual(Array(3).fill('getAllDevices'));
});

it('the server is asked again about what a gateway has taken also after another one is shown', async () => {
  directPlans.clear();
  keepTree(onServer({ currentMode: 'Y', monthMode: [{} as never] }));
  page = effectScope();
  page.run(followServer);
  void deleteMonthPlan('t2');
  await settled();
  popUps[0].close(true);
  await settled();
  await connectToFoundGateway(foundGateways.value[1]);
  await wait(8);
  expect([localGateway.value?.macaddr, sentCommands()]).toEqual([B, ['getAllDevices']]);
});

it("a device without a plan, as its gateway has told twice, has none in the server's first list either", async () => {
  await startLocalAccess();
  list(onServer());
  expect(plansOf('t2')).toEqual(['N', 1, true]);
});

it('an alarm shows, and goes, as the server tells it, though the gateway tells the rest', () => {
  const devices = (alarms: Partial<EndDeviceRecord>) => [record({ macaddr: 't1', name: 'Old', ...alarms })];
  for (const fallFlag of [true, false]) {
    list(gatewayRecord(devices({ fallFlag, location: 'Tap' }), { macaddr: A, status: 'Not connected' }));
    expect(localDevice('t1')).toMatchObject({ name: 't1', currentMode: 'D', location: 'Tap', fallFlag });
  }
});

it.each([
  ['lacks it', []],
  ["can't reach it", [gatewayRecord([], { macaddr: A, status: 'Not connected' })]],
])('a gateway keeps the devices that it has told when the server %s', (_, gateways) => {
  list(...gateways);
  expect(localGateway.value?.pendravel).toMatchObject([{ currentMode: 'D' }, { macaddr: 't2' }]);
});

it.each<[ServerEvent, object, plans: unknown[]]>([
  ['addOrEditTimer-res', { operation: 'add', tempSlot: {}, timerName: 'New' }, ['D', 0, true]],
  ['deleteCalendarTimer-res', { flag: false, deleteFlag: true }, ['D', 0, true]],
  ['activateOddEvenMode-res', { tcwpf: 0 }, ['O', 0, false]],
])("another phone's %s about a direct plan brings the stored ones back", (event, fields, plans) => {
  hear(event, { result: 'Succeed', gMacaddr: A, tMacaddr: 't1', ...fields });
  expect([plansOf('t1'), sentCommands()]).toEqual([plans, ['getAllDevices']]);
});

async function orderInVain(): Promise<void> {
  gateway.held = [];
  void sendPlan('t1', 'O', evenDays);
  await settled();
  gateway.held = undefined;
  gateway.hangUp();
}

let page: EffectScope;

/** The gateway is read anew after each doubt, as on the main screen. */
function follow(): void {
  page = effectScope();
  page.run(followGateway);
}

afterEach(() => page?.stop());

it('without the server the page soon knows which devices are out of reach, and what they keep to', async () => {
  follow();
  gateway.devices[0] = device('t1', { link: false, sch: { mode: 'Z' } });
  await wait(61);
  expect(localDevice('t1')).toMatchObject({ status: 'Not connected', currentMode: 'Z' });
});

const odd: HomeSchedule = { mode: 'O', oddEvenMode: { date: false, slot: ['6,0,10'] } };
const modes = () => ['t1', 't2'].map((id) => localDevice(id)?.currentMode);

it.each<[occasion: string, happen: () => unknown, told: string[]]>([
  ['a device list', () => list(onServer()), []],
  ['a gateway status', () => hear('updateNexoraStatus', { gMacaddr: A, status: 'Not connected' }), []],
  ['the end of a pause', () => hear('resumeWorkMode', { gId: A, tId: 't1', mqId: 'abc' }), []],
  ['an order without an answer', orderInVain, [Lan.timeout]],
])('after %s the page shows what the gateway keeps to by now', async (_, happen, told) => {
  follow();
  gateway.devices[0].sch = odd;
  await happen();
  await settled();
  expect(localDevice('t1')).toMatchObject({ currentMode: 'O', oddEvenMode: [oddDays] });
  expect([overlayText.value, texts()]).toEqual([undefined, told]);
});

it('a plan that comes back after its pause stays on its card, though the gateway has yet to hear of it', async () => {
  follow();
  list(onServer({ currentMode: 'N', pausedMode: 'O', mqId: 'abc' }));
  await settled();
  hear('resumeWorkMode', { gId: A, tId: 't2', mqId: 'abc' });
  await settled();
  expect(plansOf('t2')).toEqual(['O', 1, false]);
});

it('an answer of the gateway that is older than what the server has told meanwhile is asked for again', async () => {
  follow();
  list(onServer());
  gateway.held = [];
  await settled();
  gateway.held[0]();
  await settled();
  gateway.devices[1].sch = { mode: 'T', timer: [] };
  hear('activateTimerMode-res', { result: 'Succeed', gMacaddr: A, tMacaddr: 't2', timerIndex: 0 });
  for (let late = 1; late < gateway.held.length; late++) {
    gateway.held[late]();
    await settled();
  }
  expect(plansOf('t2')).toEqual(['T', 1, false]);
});

it('a watering that the server tells no more of goes on for as long as its gateway says so, and then is over', async () => {
  const order = { action: true, duration: 10, Y: 2024, X: 3, Z: 5, H: 9, M: 30 };
  const isOn = () => localDevice('t2')?.manualMode[0].action;
  follow();
  page.run(watchMissingReports);
  page.run(watchDirectWaterings);
  gateway.devices[1].sch = { mode: 'M', manualMode: order };
  list(onServer(planFields('M', { ...order, eco: true, ecoOn: 2, ecoOff: 3 })));
  hear('wateringOn', { gId: A, tId: 't2', onDuration: 2, total: 2 });
  linked.value = false;
  await wait(120);
  expect(isOn()).toBe(true);

  await wait(18 * 60);
  expect(isOn()).toBe(true);
  await wait(4 * 60);
  expect(isOn()).toBe(false);
  linked.value = true;
});

it.each<[what: string, order: Partial<InstantModeRecord>]>([
  ['by volume', { duration: 0, wType: 'v', volExp: 20, fsDur: 30 }],
  ['in several runs', { duration: 30, multi: true }],
])(
  'without the server a watering %s is over, with its flow, within a minute after its gateway says so',
  async (_, order) => {
    const start = { Y: 2024, X: 3, Z: 5, H: 9, M: 30 };
    const told = { action: true, duration: order.duration!, ...start };
    follow();
    page.run(watchMissingReports);
    gateway.devices[1].sch = { mode: 'M', manualMode: told };
    list(onServer(planFields('M', { ...told, ...order })));
    hear('wateringOn', { gId: A, tId: 't2', onDuration: 1, total: -1, wFlag: 1, vel: 3200 });
    linked.value = false;
    const card = () => [localDevice('t2')?.manualMode[0].action, localDevice('t2')?.vel];
    await wait(5 * 60);
    expect(card()).toEqual([true, 0]);

    gateway.devices[1].sch = { mode: 'M', manualMode: { ...told, action: false } };
    await wait(61);
    linked.value = true;
    expect(card()).toEqual([false, 0]);
    gateway.heard.length = 0;
    await wait(180);
    expect(gateway.heard).toEqual([]);
  },
);

it.each<[what: string, ask: () => Promise<boolean>, shown: unknown[]]>([
  ['an order', () => sendPlan('t2', 'O', oddDays), [A, 'O']],
  ['a change of gateway', () => connectToFoundGateway(foundGateways.value[1]), [B, undefined]],
])('%s does not wait until the gateway has been read again', async (_, ask, shown) => {
  follow();
  gateway.amend = (answer, { head }) => (head === 'getEDInfo' ? undefined : answer);
  list(onServer());
  await settled();
  void ask();
  await settled();
  expect([localGateway.value?.macaddr, localDevice('t2')?.currentMode]).toEqual(shown);
});

it('a gateway is read until each device has had its answer, and a silent one keeps no other from it', async () => {
  follow();
  gateway.amend = (answer, request) => ('tId' in request && request.tId[0] === 't1' ? undefined : answer);
  for (const told of gateway.devices) told.sch = odd;
  list(onServer());
  await vi.advanceTimersByTimeAsync(TimeOutPeriod + 5000);
  expect(modes()).toEqual(['D', 'O']);

  gateway.amend = (answer) => answer;
  await vi.advanceTimersByTimeAsync(TimeOutPeriod + 10_000);
  expect(modes()).toEqual(['O', 'O']);
});

it.each([
  ['without the device', { head: 'getEDInfo_ack', body: { gId: A } }],
  ['with only a result', { head: 'getEDInfo_ack', result: 'Failed' }],
])('an answer %s is one, too: nobody asks again', async (_, answer) => {
  follow();
  gateway.amend = (usual, { head }) => (head === 'getEDInfo' ? answer : usual);
  list(onServer());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(gateway.heard).toHaveLength(3);
});
