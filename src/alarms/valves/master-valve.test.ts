import { beforeEach, expect, it } from 'vitest';
import { device, gateway, home, keepTree } from '@fixtures/garden';
import { hearOfLawn } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { selectDevice } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { ServerEvent } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { activateMasterValve, editZoneValves, masterValveDraft, zoneValveChoices } from './master-valve';

const [MAIN, LAWN, BEDS, POTS] = ['D1', 'D2', 'D3', 'D4'];
const one = (macaddr: string, fields: Partial<EndDeviceRecord> = {}) =>
  device({ macaddr, name: macaddr, intervalMode: [], tType: 29, ...fields });
const sevenDays = (slots: object[]) => ({
  currentMode: 'T' as const,
  timerIndex: 0,
  timerMode: [{ Mo: slots, wType: 'd' }] as never,
});
const at = (macaddr = MAIN) => ({
  gateway: home(),
  device: home().pendravel!.find((each) => each.macaddr === macaddr)!,
});
const names = (macaddr = MAIN) => zoneValveChoices(at(macaddr)).map(({ name }) => name);
const texts = () => popUps.map(({ page, props }) => props.text ?? page);
const draft = (slaveV = [LAWN], macaddr = MAIN) => ({ ...masterValveDraft(at(macaddr)), slaveV });
const answer = (event: ServerEvent, fields = {}) => hearOfLawn(event, { tMacaddr: MAIN, ...fields });

function plant(...devices: EndDeviceRecord[]): void {
  keepTree(gateway(devices, { _id: 'id-home' }));
  selectDevice(devices[0], home());
}

beforeEach(() => showDeviceList());

it.each([
  ['alone', [one(MAIN)], 'masterValveErr5'],
  ['a zone valve', [one(MAIN), one(LAWN, { currentMode: 'Z', slaveV: [MAIN] })], 'masterValveErr6'],
  ['beside none that is free', [one(MAIN), one(LAWN, { hide: true })], 'masterValveErr7'],
] as const)('a device that is %s can be no master valve', (_, devices, text) => {
  plant(...devices);
  editZoneValves(home(), home().pendravel![0]);
  expect(texts()).toEqual([Lan[text]]);
});

it('a master valve is offered its own zone valves and free devices, with the gaps that it has', () => {
  const other = one(POTS, { currentMode: 'Z', slaveV: [BEDS] });
  const main = one(MAIN, { currentMode: 'Z', slaveV: [LAWN], opGap: -30, clGap: 10 });
  // A hidden device is offered only where it is a zone valve already.
  plant(main, one(LAWN, { hide: true }), one(BEDS), other, one('D5'), one('D6', { hide: true }));
  expect([names(), names(POTS)]).toEqual([
    [LAWN, 'D5'],
    [BEDS, 'D5'],
  ]);
  expect(masterValveDraft(at())).toEqual({
    slaveV: [LAWN],
    opening: { seconds: 30, order: 'before' },
    closing: { seconds: 10, order: 'after' },
  });
  const unset = { opening: { seconds: 15, order: 'after' }, closing: { seconds: 15, order: 'before' } };
  expect(masterValveDraft(at('D5'))).toEqual({ slaveV: [], ...unset });
  home().tsd = 'P';
  expect(masterValveDraft(at('D5')).opening.seconds).toBe(5);
});

it.each([
  [{ D: 0, S: 33 }, 'active', 34],
  [{ D: 0, S: 34 }, 'active', undefined],
  [{ D: 0, S: 33 }, 'paused', 34],
  [{ D: 0, S: 3 }, 'left', undefined],
])('a zone valve must water long enough for the gaps: %o, %s', (amount, standing, least) => {
  const plan = sevenDays([{ H: 5, M: 0, ...amount }]);
  const mode = {
    active: plan,
    paused: { ...plan, currentMode: 'N', pausedMode: 'T' },
    left: { ...plan, currentMode: 'N' },
  };
  plant(one(MAIN), one(LAWN, mode[standing as keyof typeof mode] as never));
  activateMasterValve(MAIN, draft());
  const refusal = Lan.masterValveErr9 + least + Lan.masterValveErr10 + LAWN + Lan.masterValveErr11;
  expect(texts()).toEqual(least ? [refusal] : []);
  expect(sent).toHaveLength(least ? 0 : 1);
});

it('needs a zone valve, and without one stops being a master valve once the user agrees', async () => {
  plant(one(MAIN), one(LAWN));
  activateMasterValve(MAIN, draft([]));
  expect(texts()).toEqual([Lan.masterValveErr8]);
  at().device.currentMode = 'Z';
  activateMasterValve(MAIN, draft([]));
  popUps.at(-1)!.close(true);
  await settled();
  expect(sent).toEqual([{ command: 'deactMasterValve', payload: { gId: 'id-home', tId: MAIN } }]);
  answer('deactMasterValve-res');
  expect(at().device).toMatchObject({ currentMode: 'N', slaveV: [] });
});

it('opens with its zone valves once the server agrees, and leaves its plans', () => {
  plant(one(MAIN, { pausedMode: 'I', mqId: '12-', intervalMode: [{ act: true }] as never, tType: 28 }), one(LAWN));
  openPanel('device');
  editZoneValves(home(), at().device);
  activateMasterValve(MAIN, draft());
  expect(sent).toEqual([
    { command: 'activateMVMode', payload: { gId: 'id-home', tId: MAIN, slaveV: [LAWN], opGap: 15, clGap: -15 } },
  ]);
  expect(at().device.currentMode).toBe('N');
  answer('activateMVMode-res');
  expect(at().device).toMatchObject({ currentMode: 'Z', slaveV: [LAWN], opGap: 15, clGap: -15, pausedMode: '' });
  expect(at().device.intervalMode).toEqual([{ act: false }]);
  expect([texts(), shownPanel.value]).toEqual([[expect.stringContaining(Lan.safp13)], 'deviceList']);
});

it('another phone makes a master valve without a word on this one', () => {
  plant(one(MAIN), one(LAWN));
  openPanel('device');
  editZoneValves(home(), at().device);
  answer('activateMVMode-res', { MVMode: { slaveV: [LAWN], opGap: 5, clGap: 5 } });
  answer('deactMasterValve-res', { result: 'gOffline' });
  expect([texts(), shownPanel.value]).toEqual([['zone-valves'], 'device']);
  expect(at().device).toMatchObject({ currentMode: 'Z', slaveV: [LAWN] });
  expect(home().status).toBe('Connected');
});

it('the outlet that flushes against frost no longer does when it becomes a master valve', () => {
  const outlet = (number: number, fields = {}) => one(`D000000000000001_${number}`, { tType: 27, ...fields });
  plant(one(LAWN), outlet(1, { safz: '2' }), outlet(2));
  const second = 'D000000000000001_2';
  activateMasterValve(second, draft([LAWN], second));
  expect(sent[0].payload).toMatchObject({ safpZoneIndex: 1 });
  answer('activateMVMode-res', { tMacaddr: second });
  expect(home().pendravel![1].safz).toBe('');
});
