import type { EndDeviceRecord, GatewayRecord } from '../../src/protocol/records.ts';
import { findDevice, findGateway, needOnline, outletsOf, type DeviceAt } from '../find.ts';
import { toAll, toAsker } from '../server/phones.ts';
import { closeIdleMaster, endWatering } from '../simulation/watering.ts';
import { done, need, type Answers } from './answer.ts';
import { syncWorkMode } from './device-settings.ts';
import { reachableDevice } from './instant.ts';
import { keepToMode } from './plans.ts';

/** Master valves, what valve controllers drive, and protection against frost. */
export const valves = {
  activateMVMode({ gId, tId, slaveV, opGap, clGap, safpZoneIndex }, who) {
    const at = findDevice(who, { gId, tId });
    needOnline(at.gateway);
    need(slaveV.length > 0 && slaveV.every((id) => canFollow(at, id)) && !!opGap && !!clGap);
    const { device } = at;
    keepToMode(at, 'Z');
    Object.assign(device, { slaveV, opGap, clGap, tcwpf: 0 });
    closeIdleMaster(at);
    for (const plan of device.intervalMode) plan.act = false;
    if (safpZoneIndex !== undefined) firstOutletOf(at).safz = '';
    toAll(who, 'activateMVMode-res', { ...done(at), MVMode: { slaveV, opGap, clGap } });
  },

  deactMasterValve({ gId, tId }, who) {
    const at = findDevice(who, { gId, tId });
    needOnline(at.gateway);
    Object.assign(at.device, { currentMode: 'N', slaveV: [], tch: false, tcl: false, tcwpf: 0 });
    toAll(who, 'deactMasterValve-res', done(at));
    endWatering(at);
  },

  setPulseWidth({ gId, tMacaddr, tIndex, value, item }, who) {
    const { gateway, device } = reachableDevice(who, { gId, tId: tMacaddr });
    need(Number.isInteger(value) && value >= 1 && value <= 1000);
    need(['pulse', 'pulseC', 'chargeDur', 'chargeDurC'].includes(item));
    device[item] = value;
    const { pulse = 100, chargeDur = 100, pulseC = pulse, chargeDurC = chargeDur } = device;
    const widths = { pulseWidth: pulse, pulseWidthC: pulseC, chargeDur, chargeDurC };
    toAll(who, 'setPulseWidth-res', { result: 'Succeed', gMacaddr: gateway.macaddr, tIndex, ...widths });
  },

  editBatt({ gId, tMacaddr, value, item }, who) {
    const { gateway } = reachableDevice(who, { gId, tId: tMacaddr });
    need([1, 2, 3].includes(value));
    change(gateway, tMacaddr, { batt: value });
    toAll(who, 'editBatt-res', { result: 'Succeed', gId, tMacaddr, item, value });
  },

  /** Each valve comes with pulses that suit it. */
  editLatchType({ gMacaddr, tMacaddr, latchType, fmt }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    need([0, 2].includes(latchType));
    const width = latchType === 2 ? 40 : 100;
    const settings = { latchType, fmt, pulse: width, pulseC: width, chargeDur: 100, chargeDurC: 100 };
    change(gateway, tMacaddr, settings);
    toAll(who, 'editLatchType-res', { result: 'Succeed', gMacaddr, tMacaddr, ...settings });
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },

  initRelay({ gId, tId }, who) {
    reachableDevice(who, { gId, tId });
    toAsker(who, 'initRelay-res', { result: 'Success' });
  },

  editSafp({ gMacaddr, tMacaddr, value }, who) {
    const at = findDevice(who, { gMacaddr, tMacaddr });
    const { tf, safp, saft, safd, safe, saff, safg } = value;
    need(saft >= -5 && saft <= 5 && saff >= 1 && saff <= 11.1 && safg > 0 && safd > 0 && tf > 0);
    const holder = value.mZone ? firstOutletOf(at) : at.device;
    Object.assign(holder, { tf, safp, saft, safd, safe, saff, safg }, value.mZone && { safz: value.safz });
    toAll(who, 'editSafp-res', { result: 'Succeed', gMacaddr, tMacaddr, value });
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },
} satisfies Answers;

/** The record that holds the protection against frost for all outlets of a device, wherever it is listed. */
const firstOutletOf = ({ gateway, device }: DeviceAt): EndDeviceRecord =>
  outletsOf(gateway, device.macaddr).find(({ macaddr }) => macaddr.endsWith('_1'))!;

/**
 * Whether the device with this `id` can be a zone valve here: it must have no other master valve, and be none itself.
 */
function canFollow({ gateway: { pendravel = [] }, device }: DeviceAt, id: string): boolean {
  const isTaken = pendravel.some((one) => one !== device && one.currentMode === 'Z' && one.slaveV?.includes(id));
  return !isTaken && pendravel.some((one) => one.macaddr === id && one !== device && one.currentMode !== 'Z');
}

function change(gateway: GatewayRecord, id: string, settings: Partial<EndDeviceRecord>): void {
  for (const outlet of outletsOf(gateway, id)) Object.assign(outlet, settings);
}
