import { beforeEach, expect, it } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { shown } from '@/app/garden/shown';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { hideDevice } from './hiding';
import { moveItem, openDeviceOrder, openGatewayOrder, orderedItems, saveListOrder } from './order';

const names = () => home().pendravel!.map(({ name }) => name);
const [LAWN, HEDGE, ROSES] = ['Lawn', 'Hedge', 'Roses'].map((name, index) => device({ macaddr: `D${index}`, name }));

beforeEach(() => {
  const others = ['A2', 'A3'].map((macaddr) => gateway([], { macaddr, name: macaddr }));
  keepTree(gateway([LAWN, HEDGE, ROSES].map((one) => ({ ...one }))), ...others);
  showDeviceList();
});

it('sends the new order of gateways, and keeps the shown one on screen', () => {
  openGatewayOrder();
  moveItem(2, 0);
  saveListOrder();
  expect(lastPayload('reOrderGw').gwNewOrder).toEqual([2, 0, 1]);
  hear('reOrderGw-res', { result: 'Succeed', gwNewOrder: [2, 0, 1] });
  expect(gateways.value.map(({ macaddr }) => macaddr)).toEqual(['A3', GATEWAY, 'A2']);
  expect([shown.gateway, localStorage.getItem('nexoraIndex'), shownPanel.value]).toEqual([GATEWAY, '1', 'deviceList']);
  expect(told()).toBe(Lan.gwreor1);
});

it('sends nothing when all is where it was', () => {
  openDeviceOrder(home());
  moveItem(0, 1);
  moveItem(1, 0);
  saveListOrder();
  expect(sentCommands()).toEqual([]);
  expect([told(), shownPanel.value]).toEqual([Lan.rearrangeMsg1, 'deviceList']);
});

it('orders the devices that are there when it is sent', () => {
  openDeviceOrder(home());
  moveItem(2, 0);
  home().pendravel!.splice(0, 1);
  home().pendravel!.push(device({ macaddr: 'D4', name: 'New' }));
  expect(orderedItems.value.map(({ name }) => name)).toEqual(['Roses', 'Hedge', 'New']);
  saveListOrder();
  expect(lastPayload('reOrderPn').pnNewOrder).toEqual([1, 0, 2]);
  hear('reOrderPn-res', { result: 'gUpdateError', gMacaddr: GATEWAY });
  expect([names(), shownPanel.value]).toEqual([['Hedge', 'Roses', 'New'], 'deviceOrder']);
});

it('asks for the list when another phone has set an order, which that may have already', () => {
  for (const pnNewOrder of [[1, 2, 0], [1, 0], [0, 0, 1], undefined]) {
    hear('reOrderPn-res', { result: 'Succeed', gMacaddr: GATEWAY, pnNewOrder });
  }
  hear('reOrderGw-res', { result: 'Succeed', gwNewOrder: [1, 2, 0] });
  expect([names(), gateways.value[0].macaddr]).toEqual([['Lawn', 'Hedge', 'Roses'], GATEWAY]);
  expect(sentCommands()).toEqual(Array(5).fill('getAllDevices'));
  expect(popUps).toEqual([]);
});

it('asks for the list when a device has come since the order was sent', () => {
  openDeviceOrder(home());
  moveItem(2, 0);
  saveListOrder();
  home().pendravel!.push(device({ macaddr: 'D4', name: 'New' }));
  hear('reOrderPn-res', { result: 'Succeed', gMacaddr: GATEWAY });
  expect([names(), sentCommands()]).toEqual([
    ['Lawn', 'Hedge', 'Roses', 'New'],
    ['reOrderPn', 'getAllDevices'],
  ]);
});

it.each<[Partial<EndDeviceRecord>, string | undefined]>([
  [{ total: -1 }, Lan.stopW],
  [{ currentMode: 'Z' }, `Lawn: ${Lan.testErr9}`],
  [{ currentMode: 'I' }, Lan.hidepn3],
  [{ pausedMode: 'T' }, Lan.hidepn3],
  [{ fallFlag: true }, words.dismissFirst],
  [{ currentMode: 'M' }, undefined],
  [{ currentMode: 'M', manualMode: [{ action: true, duration: 5 }], status: 'Not connected' }, undefined],
])('hides only a device without water, plan and alarm: %j', async (fields, refusal) => {
  const lawn = Object.assign(home().pendravel![0], fields);
  void hideDevice(lawn, true);
  await answer(true);
  expect(sentCommands()).toEqual(refusal ? [] : ['hideDevice']);
  expect(told()).toBe(refusal);
});

it('hides the device that it was sent for, and believes no places in foreign lists', async () => {
  void hideDevice(home().pendravel![1], true);
  await answer();
  expect(sentCommands()).toEqual([]);
  void hideDevice(home().pendravel![1], true);
  await answer(true);
  home().pendravel!.reverse();
  home().pendravel!.pop();
  const places = { result: 'Succeed', field: 'hide', value: true, gIndex: 0, tIndex: 1 };
  hear('hideDevice-res', places);
  hear('hideDevice-res', { ...places, tIndex: 0 });
  expect(home().pendravel!.map(({ name, hide }) => `${name} ${!!hide}`)).toEqual(['Roses false', 'Hedge true']);
  expect(sentCommands()).toEqual(['hideDevice', 'getAllDevices']);
});

it("follows another phone's hiding without warning of batteries again", () => {
  hear('hideDevice-res', { result: 'Succeed', field: 'hide', value: true, gIndex: 0, tIndex: 0 });
  const nexora = [gateway([device({ hide: true }), device({ macaddr: 'D000000000000002', battery: 1000 })])];
  hear('getAllDevices-res', { device: { nexora }, GTimeStamps: [], dT: 0 });
  expect([home().pendravel![0].hide, told()]).toEqual([true, undefined]);
});
