import { vi } from 'vitest';
import { answer } from '@fixtures/pop-ups';
import { openPanel } from '@/app/screen/panels';
import { updateLtsp } from '@/devices/details/device-parameters';
import { updateExtLed } from '@/devices/details/extender-light';
import { setChildLock, setSafeDur } from '@/devices/details/manual-button';
import { changeGwSetting, changeTSleep, changeWd, updateWExpiry } from '@/devices/gateway/gateway-settings';
import { openEditTxPowerModal } from '@/devices/gateway/radio';
import { addNewPendravel, addPendravel } from '@/devices/inventory/add-device';
import { addNewNexora } from '@/devices/inventory/add-gateway';
import { openModalEditTLocation } from '@/devices/inventory/device-location';
import { hidePendravel } from '@/devices/inventory/hiding';
import { movePendravel } from '@/devices/inventory/move-device';
import { openModalEditGName, openModalEditTName } from '@/devices/inventory/names';
import { moveItem, rearrangeGateways, rearrangePNs, updateOrder } from '@/devices/inventory/order';
import { removePendravel } from '@/devices/inventory/remove-device';
import { removeNexora } from '@/devices/inventory/remove-gateway';
import { changeVolUnit } from '@/options/volume-unit';
import { changeCu, openModalEditWaterFare } from '@/options/water-price';
import { newInBox } from '../../cloud/demo/labels.ts';
import { answerTable, row } from './table.ts';

vi.mock('@/phone/files');
vi.mock('@/phone/app', () => ({ readAppVersion: () => Promise.resolve({ name: '1.0.0', code: 1 }) }));

const [gatewayId, , deviceId, otherDeviceId] = Object.values(newInBox);

answerTable([
  row({
    command: 'addPendravel',
    act({ home }) {
      openPanel('addPendravel');
      Object.assign(addPendravel, { macaddr: deviceId, gateway: home.macaddr });
      return addNewPendravel();
    },
    other: () => ({ tMacaddr: otherDeviceId.replaceAll('-', '') }),
    tells: true,
  }),
  row({
    command: 'removePendravel',
    act: ({ home, roses }) => [removePendravel(home, roses), answer(true)],
    other: (_, { valve }) => ({ tMacaddr: valve.macaddr.slice(0, 16), tIndex: 2 }),
    tells: true,
  }),
  row({
    command: 'movePendravel',
    // The gateway is offline: one that is online would restart now.
    prepare: ({ orchard }) => (orchard.status = 'Not connected'),
    act: ({ home, orchard, roses }) => [movePendravel(home, roses), answer(orchard.macaddr)],
    other: (_, { valve }) => ({ tMacaddr: valve.macaddr.slice(0, 16), tIndex: 2 }),
  }),
  row({
    command: 'editPendravelName',
    act: ({ lawn }) => [openModalEditTName(lawn), answer('Meadow')],
    otherValues: () => ({ name: 'Turf' }),
  }),
  row({
    command: 'editPendravelLocation',
    act: ({ lawn }) => [openModalEditTLocation(lawn), answer('Front')],
    otherValues: () => ({ location: 'Back' }),
  }),
  row({
    command: 'reOrderPn',
    act: ({ home }) => [rearrangePNs(home), moveItem(0, 2), updateOrder()],
    otherValues: () => ({ pnNewOrder: [3, 2, 1, 0] }),
    tells: true,
  }),
  row({
    command: 'hideDevice',
    act: ({ roses }) => [hidePendravel(roses, true), answer(true)],
    other: (_, { lawn }) => ({ tMacaddr: lawn.macaddr, tIndex: 0 }),
  }),
  row({
    command: 'editExt',
    act: ({ home }) => updateExtLed(home, home.ext![0], { field: 'ec', value: false }),
    other: () => ({ field: 'enc' as const }),
  }),
  row({
    command: 'editSafeDur',
    act: ({ lawn }) => [setSafeDur(lawn), answer('10')],
    otherValues: () => ({ safeDur: 80 }),
  }),
  row({
    command: 'editChildLock',
    act: ({ lawn }) => [setChildLock(lawn), answer(1)],
    otherValues: () => ({ cls: 2 as const }),
  }),
  row({ command: 'editPnp', act: ({ home, lawn }) => updateLtsp(home, lawn, 2), otherValues: () => ({ value: 5 }) }),

  row({
    command: 'addNexora',
    act: () => addNewNexora(gatewayId, { geoLoc: 'Greenwich', region: 'England', country: 'GB', coord: [0, 51.48] }),
    tells: true,
    // The answer doesn't tell what a new gateway begins with.
    ignores: ['IP', 'txp', 'rPhour', 'rFhour'],
  }),
  row({
    command: 'removeNexora',
    act: ({ orchard }) => [removeNexora(orchard), answer(true)],
    other: (_, { home }) => ({ gId: home._id, gMacaddr: home.macaddr, gIndex: 0 }),
    tells: true,
  }),
  row({
    command: 'editNexoraName',
    act: ({ home }) => [openModalEditGName(home), answer('Cottage')],
    otherValues: () => ({ name: 'Castle' }),
  }),
  row({
    command: 'reOrderGw',
    act: () => [rearrangeGateways(), moveItem(0, 2), updateOrder()],
    otherValues: () => ({ gwNewOrder: [0, 2, 1] }),
    tells: true,
  }),
  row({ command: 'editTxPower', act: ({ home }) => [openEditTxPowerModal(home), answer('15')], tells: true }),
  row({
    command: 'editGwSetting',
    act: ({ home }) => changeGwSetting(home, { item: 'vaBrk', value: 4 }),
    otherValues: () => ({ value: 8 }),
    tells: true,
  }),
  row({
    command: 'editTSleep',
    act: ({ home }) => changeTSleep(home, 'P'),
    otherValues: () => ({ tsd: 'S' as const }),
    tells: true,
  }),
  row({ command: 'editWd', act: ({ home }) => changeWd(home, 'M'), otherValues: () => ({ wd: 'L' as const }) }),
  row({
    command: 'editWExp',
    act: ({ home }) => updateWExpiry(home, 43_200),
    otherValues: () => ({ wExp: 64_800 }),
    tells: true,
  }),
  row({
    command: 'editWf',
    act: ({ home }) => [openModalEditWaterFare(home), answer('2.5')],
    otherValues: () => ({ wf: 4 }),
  }),
  row({ command: 'editCu', act: ({ home }) => changeCu(home, 'G'), otherValues: () => ({ cu: 'F' as const }) }),
  row({ command: 'changeVolU', act: () => changeVolUnit('G') }),
]);
