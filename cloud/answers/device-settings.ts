import type { Commands } from '../../src/protocol/commands.ts';
import type { DeviceAddress } from '../../src/protocol/messages.ts';
import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import { findDevice, findGateway, needOnline } from '../find.ts';
import { toAll, toAsker, type Caller } from '../server/phones.ts';
import { need, Refusal, type Answers } from './answer.ts';

type Setting = Commands['editPnp'];

/** Settings that live in the devices themselves. */
export const deviceSettings: Answers = {
  editPnp({ gMacaddr, tMacaddr, ...setting }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    need(isPossible(setting as Setting));
    const { field, value } = setting;
    Object.assign(device, { [field]: value });
    toAll(who, 'editPnp-res', { result: 'Succeed', gMacaddr, tMacaddr, field, value } as never);
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },

  editExt({ gMacaddr, tMacaddr, field, value }, who) {
    const gateway = findGateway(who, { gMacaddr });
    const extender = gateway.ext?.find(({ macaddr }) => macaddr === tMacaddr);
    if (!extender) throw new Refusal('tNotMatch');
    needOnline(gateway);
    need(field === 'ec' || field === 'enc');
    extender[field] = value;
    toAll(who, 'editExt-res', { result: 'Succeed', gMacaddr, tMacaddr, field, value });
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },

  editSafeDur({ gId, tMacaddr, safeDur }, who) {
    need(Number.isInteger(safeDur) && safeDur >= 1 && safeDur <= 1439);
    toAll(who, 'editSafeDur-res', { result: 'Succeed', ...change(who, { gId, tMacaddr }, { safeDur }), safeDur });
  },

  editChildLock({ gId, tMacaddr, cls }, who) {
    need([0, 1, 2].includes(cls));
    toAll(who, 'editChildLock-res', { result: 'Succeed', ...change(who, { gId, tMacaddr }, { cls }), cls });
  },
};

/** Follows many settings of a device. It is the event that confirms a pause, but has no pause's ID. */
export const syncWorkMode = (who: Caller, { gMacaddr, tMacaddr }: DeviceAddress): void =>
  toAsker(who, 'reqWorkModeSync-res', { result: 'Succeed', gMacaddr, tMacaddr, mqId: '' });

function change(who: Caller, address: { gId: string; tMacaddr: string }, fields: Partial<EndDeviceRecord>) {
  const { gateway, device } = findDevice(who, address);
  needOnline(gateway);
  Object.assign(device, fields);
  return { gMacaddr: gateway.macaddr, tMacaddr: device.macaddr };
}

const ranges: Partial<Record<Setting['field'], [least: number, most: number]>> = {
  ltsp: [1, 6],
  vaBrk: [1, 40],
  nWThrd: [30, 600],
  fmt: [0, 5],
  tt: [-20, 80],
  tf: [600, 60_000],
};

function isPossible({ field, value }: Setting): boolean {
  const range = ranges[field];
  if (typeof value === 'boolean') return ['disOw', 'valveBrokenAF', 'noWaterAF'].includes(field);
  return !!range && Number.isInteger(value) && value >= range[0] && value <= range[1];
}
