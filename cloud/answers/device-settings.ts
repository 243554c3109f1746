/*
 * Writes settings into the records of end devices and extenders. The answers check the value and
 * that the gateway is online before they write, then tell all phones. editPnp and editExt also
 * send the asker a work mode sync, which other answer files use as well.
 */
import { deviceParameters, type DeviceParameter } from '../../src/protocol/device-messages.ts';
import type { DeviceAddress } from '../../src/protocol/messages.ts';
import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import { findDevice, findGateway, needOnline } from '../find.ts';
import { toAll, toAsker, type Caller } from '../server/phones.ts';
import { need, Refusal, type Answers } from './answer.ts';

/** Settings that live in the devices themselves. */
export const deviceSettings = {
  editPnp({ gMacaddr, tMacaddr, ...setting }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    // Field and value stay together as one setting, as the range that applies depends on the
    // field.
    need(isPossible(setting));
    const { field, value } = setting;
    Object.assign(device, { [field]: value });
    toAll(who, 'editPnp-res', { result: 'Succeed', gMacaddr, tMacaddr, field, value } as never);
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },

  editExt({ gMacaddr, tMacaddr, field, value }, who) {
    const gateway = findGateway(who, { gMacaddr });
    // Extenders are kept in the gateway's ext list, apart from the end devices. An unknown one is
    // refused as tNotMatch even while the gateway is offline, since that is checked afterwards.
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
    // change runs while the message is being built, so the record is already written when the
    // phones hear of it, and a refusal there sends nothing.
    toAll(who, 'editSafeDur-res', { result: 'Succeed', ...change(who, { gId, tMacaddr }, { safeDur }), safeDur });
  },

  editChildLock({ gId, tMacaddr, cls }, who) {
    need([0, 1, 2].includes(cls));
    toAll(who, 'editChildLock-res', { result: 'Succeed', ...change(who, { gId, tMacaddr }, { cls }), cls });
  },
} satisfies Answers;

/** Sent after many settings of a device. The same event confirms a pause, but here its ID is not that of a pause. */
export const syncWorkMode = (who: Caller, { gMacaddr, tMacaddr }: DeviceAddress): void =>
  toAsker(who, 'reqWorkModeSync-res', { result: 'Succeed', gMacaddr, tMacaddr, mqId: '0' });

/**
 * The commands name the gateway by its gId, but the replies need MAC addresses, so these are
 * returned for the message.
 */
function change(who: Caller, address: { gId: string; tMacaddr: string }, fields: Partial<EndDeviceRecord>) {
  const { gateway, device } = findDevice(who, address);
  needOnline(gateway);
  Object.assign(device, fields);
  return { gMacaddr: gateway.macaddr, tMacaddr: device.macaddr };
}

/**
 * Booleans fit fields marked "switch"; numbers need a field with a range, whose ends both count.
 * With [1, 5], 5 passes while 6 and 2.5 do not. An unknown field has no entry and is refused.
 */
function isPossible({ field, value }: DeviceParameter): boolean {
  const wanted = deviceParameters[field];
  if (typeof value === 'boolean') return wanted === 'switch';
  return Array.isArray(wanted) && Number.isInteger(value) && value >= wanted[0] && value <= wanted[1];
}
