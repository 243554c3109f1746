/*
 * Lists the commands that add, remove, move, name, order and set up devices and gateways, and has
 * answerTable test each. A row's act goes through the app's own function and, where that opens a
 * pop-up, answers it next. The command of another phone is made from the sent one: other points it
 * to a different device, gateway or field, while otherValues keeps the target and changes what is
 * stored there. A row that sets tells expects exactly one success message.
 */
import { vi } from 'vitest';
import { answer } from '@fixtures/pop-ups';
import { openPanel } from '@/app/screen/panels';
import { changeSkippedPorts } from '@/devices/details/device-parameters';
import { changeExtenderLight } from '@/devices/details/extender-light';
import { editButtonDuration, editButtonLockout } from '@/devices/details/manual-button';
import {
  changeGatewaySetting,
  changeHistoryDisplay,
  changeSleepMode,
  changeWeatherExpiry,
} from '@/devices/gateway/gateway-settings';
import { editSendingPower } from '@/devices/gateway/radio';
import { addEnteredDevice, deviceToAdd } from '@/devices/inventory/add-device';
import { addGateway } from '@/devices/inventory/add-gateway';
import { editDeviceLocation } from '@/devices/inventory/device-location';
import { hideDevice } from '@/devices/inventory/hiding';
import { moveDevice } from '@/devices/inventory/move-device';
import { editDeviceName, editGatewayName } from '@/devices/inventory/names';
import { moveItem, openDeviceOrder, openGatewayOrder, saveListOrder } from '@/devices/inventory/order';
import { removeDevice } from '@/devices/inventory/remove-device';
import { removeGateway } from '@/devices/inventory/remove-gateway';
import { changeVolumeUnit } from '@/options/volume-unit';
import { changePriceUnit, editWaterPrice } from '@/options/water-price';
import { newInBox } from '../../cloud/demo/labels.ts';
import { answerTable, row } from './table.ts';

// Vitest moves vi.mock calls above the imports, so the modules imported above already get the
// replacements.
vi.mock('@/phone/files');
// The factory stands in for the whole module and gives a fixed version, so nothing has to ask a
// phone for it.
vi.mock('@/phone/app', () => ({ readAppVersion: () => Promise.resolve({ name: '1.0.0', code: 1 }) }));

/**
 * Taken by position, with the second entry skipped. The order of the entries in newInBox therefore
 * matters: the first must be a gateway, the third and fourth devices.
 */
const [gatewayId, , deviceId, otherDeviceId] = Object.values(newInBox);

answerTable([
  row({
    command: 'addPendravel',
    // The panel is opened first and the shared form filled after it, as addEnteredDevice takes no
    // arguments.
    act({ home }) {
      openPanel('addDevice');
      Object.assign(deviceToAdd, { macaddr: deviceId, gateway: home.macaddr });
      return addEnteredDevice();
    },
    // The label's ID has dashes, but a command carries the address without them.
    other: () => ({ tMacaddr: otherDeviceId.replaceAll('-', '') }),
    tells: true,
  }),
  row({
    command: 'removePendravel',
    act: ({ home, roses }) => [removeDevice(home, roses), answer(true)],
    // The first 16 characters of an outlet's address name its controller. Index 2 is the place of
    // its first outlet, after Lawn at 0 and Roses at 1.
    other: (_, { valve }) => ({ tMacaddr: valve.macaddr.slice(0, 16), tIndex: 2 }),
    tells: true,
  }),
  row({
    command: 'movePendravel',
    // The gateway is offline: one that is online would restart now.
    prepare: ({ orchard }) => (orchard.status = 'Not connected'),
    // The answer is the address of the gateway that the roses move to.
    act: ({ home, orchard, roses }) => [moveDevice(home, roses), answer(orchard.macaddr)],
    other: (_, { valve }) => ({ tMacaddr: valve.macaddr.slice(0, 16), tIndex: 2 }),
  }),
  row({
    command: 'editPendravelName',
    act: ({ lawn }) => [editDeviceName(lawn), answer('Meadow')],
    otherValues: () => ({ name: 'Turf' }),
  }),
  row({
    command: 'editPendravelLocation',
    act: ({ lawn }) => [editDeviceLocation(lawn), answer('Front')],
    otherValues: () => ({ location: 'Back' }),
  }),
  row({
    command: 'reOrderPn',
    act: ({ home }) => [openDeviceOrder(home), moveItem(0, 2), saveListOrder()],
    // Reverses all four devices of the home gateway, an order that moving a single item can't
    // produce.
    otherValues: () => ({ pnNewOrder: [3, 2, 1, 0] }),
    tells: true,
  }),
  row({
    command: 'hideDevice',
    act: ({ roses }) => [hideDevice(roses, true), answer(true)],
    other: (_, { lawn }) => ({ tMacaddr: lawn.macaddr, tIndex: 0 }),
  }),
  row({
    command: 'editExt',
    // Relies on the one extender that the test garden gives to the home gateway.
    act: ({ home }) => changeExtenderLight(home, home.ext![0], { field: 'ec', value: false }),
    // A different field of the same extender counts as another thing, so its answer must leave the
    // app waiting.
    other: () => ({ field: 'enc' as const }),
  }),
  row({
    command: 'editSafeDur',
    act: ({ lawn }) => [editButtonDuration(lawn), answer('10')],
    otherValues: () => ({ safeDur: 80 }),
  }),
  row({
    command: 'editChildLock',
    act: ({ lawn }) => [editButtonLockout(lawn), answer(1)],
    otherValues: () => ({ cls: 2 as const }),
  }),
  row({
    command: 'editPnp',
    act: ({ home, lawn }) => changeSkippedPorts(home, lawn, 2),
    otherValues: () => ({ value: 5 }),
  }),

  row({
    command: 'addNexora',
    // The coordinates are longitude first: Greenwich lies at 0 and 51.48 degrees north.
    act: () => addGateway(gatewayId, { geoLoc: 'Greenwich', region: 'England', country: 'GB', coord: [0, 51.48] }),
    tells: true,
    // The answer doesn't tell what a new gateway begins with.
    ignores: ['IP', 'txp', 'rPhour', 'rFhour'],
  }),
  row({
    command: 'removeNexora',
    act: ({ orchard }) => [removeGateway(orchard), answer(true)],
    // The other phone removes the home gateway, whose lawn is selected in the app. Even so, the
    // wait for the orchard's removal has to go on.
    other: (_, { home }) => ({ gId: home._id, gMacaddr: home.macaddr, gIndex: 0 }),
    tells: true,
  }),
  row({
    command: 'editNexoraName',
    act: ({ home }) => [editGatewayName(home), answer('Cottage')],
    otherValues: () => ({ name: 'Castle' }),
  }),
  row({
    command: 'reOrderGw',
    act: () => [openGatewayOrder(), moveItem(0, 2), saveListOrder()],
    // Keeps the first of the three gateways in place and swaps the other two, whereas the act
    // moves the first one.
    otherValues: () => ({ gwNewOrder: [0, 2, 1] }),
    tells: true,
  }),
  row({ command: 'editTxPower', act: ({ home }) => [editSendingPower(home), answer('15')], tells: true }),
  row({
    command: 'editGwSetting',
    act: ({ home }) => changeGatewaySetting(home, { item: 'vaBrk', value: 4 }),
    otherValues: () => ({ value: 8 }),
    tells: true,
  }),
  row({
    command: 'editTSleep',
    act: ({ home }) => changeSleepMode(home, 'P'),
    otherValues: () => ({ tsd: 'S' as const }),
    tells: true,
  }),
  row({
    command: 'editWd',
    act: ({ home }) => changeHistoryDisplay(home, 'M'),
    otherValues: () => ({ wd: 'L' as const }),
  }),
  row({
    command: 'editWExp',
    act: ({ home }) => changeWeatherExpiry(home, 43_200),
    otherValues: () => ({ wExp: 64_800 }),
    tells: true,
  }),
  row({
    command: 'editWf',
    // The price is typed, so the pop-up is answered with text; the other phone's command carries a
    // number.
    act: ({ home }) => [editWaterPrice(home), answer('2.5')],
    otherValues: () => ({ wf: 4 }),
  }),
  row({ command: 'editCu', act: ({ home }) => changePriceUnit(home, 'G'), otherValues: () => ({ cu: 'F' as const }) }),
  row({ command: 'changeVolU', act: () => changeVolumeUnit('G') }),
]);
