import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TimeOutPeriod } from '@/app/commands';
import { overlayText } from '@/app/overlay';
import { popUps, type NoticeProps } from '@/app/pop-ups';
import { readSetting, writeSetting } from '@/phone/files';
import type { LanDeviceInfo, LanSchedule } from '@/protocol/local';
import { Lan } from '@/services/authentication';
import { now } from '@/services/heartbeat';
import { localClockText } from './clock';
import { foundGateways, saveGwId } from './found-gateways';
import { localDevice, localGateway, startLocalAccess, updateDeviceView } from './gateway';
import { activateManualMode, type InstantChoice } from './instant-watering';
import { saveGIdList } from './known-gateways';
import { planFields } from './plan-records';
import { deleteMonthTimer, sendPlan } from './send-plan';
import { addGateway, network, type TestGateway } from './test-gateway';

vi.mock('@/phone/tcp', () => import('./test-gateway'));
vi.mock('@/phone/files', () => {
  const files = new Map<string, string>();
  return {
    readSetting: (name: string) => Promise.resolve(files.get(name)),
    writeSetting: (name: string, text: string) => Promise.resolve(void files.set(name, text)),
  };
});

const [A, B] = ['A', 'B'].map((digit) => digit.repeat(16));
const device = (id: string, more: Partial<LanDeviceInfo> = {}): LanDeviceInfo => ({
  ...{ id, name: id, link: true, batlvl: 2000, siglvl: 40 },
  ...more,
});
const sch: LanSchedule = { mode: 'D', wc: true, delayMode: ['24,3,5,6,30,10'] };
const oddDays = { date: false, slot: [{ H: 6, M: 0, D: 10 }] };
const evenDays = { ...oddDays, date: true };

const texts = () => popUps.map(({ props }) => (props as unknown as NoticeProps).text);
const closeAll = () => [...popUps].forEach((popUp) => popUp.close());
const settled = () => vi.advanceTimersByTimeAsync(0);

let gateway: TestGateway;

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2024-07-01T10:00:00Z') });
  now.value = Date.now();
  await writeSetting('gIdList', [A, B].join());
  gateway = addGateway('10.0.0.2', { id: A, devices: [device('t1', { sch }), device('t2', { name: '' })] });
  addGateway('10.0.0.3', { id: B, name: 'Greenhouse' });
  saveGwId(`${A}:10.0.0.2:9000`);
  saveGwId(`${B}:10.0.0.3:9000`);
  await startLocalAccess();
  gateway.heard.length = 0;
});

afterEach(async () => {
  network.forEach(({ hangUp }) => hangUp());
  network.clear();
  await vi.runAllTimersAsync();
  closeAll();
  localStorage.clear();
  vi.useRealTimers();
});

it('reads the gateway and each of its devices', () => {
  expect(localGateway.value).toMatchObject({ macaddr: A, name: 'Gateway', status: 'Not connected to server' });
  expect(localGateway.value?.pendravel).toMatchObject([
    { macaddr: 't1', status: 'Connected', wc: true, currentMode: 'D', delayMode: [{ Y: 2024, X: 3, Z: 5, e: false }] },
    { macaddr: 't2', name: 'Pendravel', currentMode: 'N' },
  ]);
  expect([overlayText.value, texts()]).toEqual([undefined, []]);
});

it("shows the gateway's own clock, in whatever zone the phone is, and the phone's when it has none", async () => {
  now.value += 60_000;
  expect(localClockText.value).toBe('05/03/2024, 09:31');

  const { initGwLocalTime } = await import('./clock');
  initGwLocalTime('20200101:000500');
  expect(localClockText.value).toBe('01/07/2024, 12:01');
});

it('goes over to another gateway, also to one without devices', async () => {
  expect(await updateDeviceView(foundGateways.value[1])).toBe(true);
  expect(localGateway.value).toMatchObject({ macaddr: B, name: 'Greenhouse', pendravel: [] });
});

it('a plan never goes to a gateway that took over the address of another', async () => {
  const stranger = addGateway('10.0.0.3', { id: 'C'.repeat(16) });
  expect(await updateDeviceView(foundGateways.value[1])).toBe(false);
  expect([localGateway.value?.macaddr, texts()]).toEqual([A, [Lan.getGlistErr2]]);
  expect(await sendPlan('t1', 'O', evenDays)).toBe(false);
  expect(stranger.heard).toEqual(['{"head":"getGwInfo"}']);
});

it('only gateways of the account are found, and one at its new address too', async () => {
  gateway.hangUp();
  network.delete('10.0.0.2');
  addGateway('10.0.0.9', { id: A, name: 'Moved' });
  saveGwId(`${'D'.repeat(16)}:10.0.0.4:9000`);
  saveGwId(':10.0.0.5:9000');
  saveGwId(`${A}:10.0.0.9:9000`);
  network.delete('10.0.0.3');

  expect(await startLocalAccess()).toBe(true);
  expect(foundGateways.value.map(({ address }) => address)).toEqual(['10.0.0.2', '10.0.0.3', '10.0.0.9']);
  expect(localGateway.value?.name).toBe('Moved');
});

it('remembers the gateways of an account, the newest first', async () => {
  await saveGIdList([A, 'E'.repeat(16), B]);
  expect(await readSetting('gIdList')).toBe(['E'.repeat(16), A, B].join());
});

it('a plan that the gateway has taken is the only one of its device', async () => {
  const sent = sendPlan('t1', 'O', evenDays);
  await settled();
  expect(gateway.heard).toEqual([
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
  void sendPlan('t1', 'T', { name, Mo: [], Tu: [], We: [], Th: [], Fr: [], Sa: [], Su: [] }, isEdited);
  await settled();
  expect([localDevice('t1')?.timerMode[0].name, texts()]).toEqual([name.trim(), [text]]);
});

it('tells when an interval plan starts', async () => {
  void sendPlan('t1', 'I', { interval: 3, Y: 2024, X: 3, Z: 5, slot: oddDays.slot });
  await settled();
  expect(texts()).toEqual([
    'Interval Mode has been activated. Starting on 5-3-2024, watering will occur Every 3 Days.',
  ]);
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
  expect(localDevice('t2')?.oddEvenMode).toEqual([oddDays]);
});

it('a plan that was told to have failed does not go out later', async () => {
  gateway.held = [];
  void sendPlan('t1', 'O', evenDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod);
  gateway.ready = new Promise((resolve) => setTimeout(resolve, TimeOutPeriod + 1));
  void sendPlan('t1', 'O', oddDays);
  await vi.advanceTimersByTimeAsync(TimeOutPeriod + 1);
  expect(gateway.heard).toHaveLength(1);
});

it('a lost connection ends the wait, and nothing more is sent on it', async () => {
  gateway.held = [];
  const sent = sendPlan('t1', 'O', evenDays);
  await settled();
  gateway.hangUp();
  expect([await sent, texts(), overlayText.value]).toEqual([false, [Lan.timeout], undefined]);
  expect(await sendPlan('t1', 'O', evenDays)).toBe(false);
  expect(gateway.heard).toHaveLength(1);
});

it('a month plan is deleted once the user says so', async () => {
  const deleted = deleteMonthTimer('t1');
  await settled();
  expect(gateway.heard).toEqual([]);
  popUps[0].close(true);
  expect(await deleted).toBe(true);
  expect(gateway.heard).toEqual([`{"head":"delPnWkMode","gMacaddr":"${A}","tMacaddr":"t1"}`]);
  expect(localDevice('t1')).toMatchObject({ currentMode: 'N', monthMode: [] });
});

const eco = (ecoOn: number, ecoOff: number) => ({ eco: true, ecoOn, ecoOff });

it.each<[what: string, choice: Partial<InstantChoice>, refusal: string | undefined]>([
  ['no number', { selfDuration: '' }, Lan.invalidDur1],
  ['a whole day', { selfDuration: 1440 }, Lan.invalidDur2],
  ['nothing', { selfDuration: 0 }, Lan.invalidDur3],
  ['the longest', { selfDuration: 1439 }, undefined],
  ['pulses over the duration', { selfDuration: 5, ...eco(10, 1) }, Lan.invalidEco1],
  ['pulses over the day', { duration: 1000, ...eco(10, 10) }, Lan.totalEcoErr],
  ['100 pulses', { duration: 200, ...eco(2, 2) }, `${Lan.totalSlotErr} ${Lan.totalSlotErr1}`],
  ['99 pulses', { duration: 198, ...eco(2, 2) }, undefined],
])('instant watering for a time that makes sense: %s', async (_, choice, refusal) => {
  void activateManualMode('t1', { action: true, duration: 'Self-defined', selfDuration: null, ...choice });
  await settled();
  expect(texts()).toEqual([refusal ?? 'Watering will start in 15 seconds.']);
  expect(gateway.heard).toHaveLength(refusal ? 0 : 1);
});

it('an empty battery keeps a valve closed, but never open', async () => {
  localDevice('t1')!.battery = 1309;
  const choice = { duration: 5, selfDuration: null, ...eco(2, 2) };
  expect(await activateManualMode('t1', { action: true, ...choice })).toBe(false);
  expect(texts()).toEqual([Lan.replaceBtty]);

  void activateManualMode('t1', { action: false, ...choice });
  await settled();
  expect(gateway.heard[0]).toContain('"action":false,"duration":0,"Y":2024,"X":3,"Z":5,"H":9,"M":30,"eco":true}');
});

it('warns of low batteries, once for a device with several outlets', async () => {
  gateway.devices = [
    device('full', { batlvl: 1351 }),
    device('low', { batlvl: 1350 }),
    device('x_1', { batlvl: 1309, t: 6 }),
    device('x_2', { batlvl: 1309, t: 6 }),
  ];
  await startLocalAccess();
  expect(texts()).toEqual([
    { markup: `The battery level in low${Lan.batteryMsg2}` },
    { markup: `The battery level in x_1${Lan.batteryMsg1}` },
  ]);
});
