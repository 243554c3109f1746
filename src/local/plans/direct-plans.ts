import { reactive } from 'vue';
import { extractGVer } from '@/app/garden/capabilities';
import { chosenPlans } from '@/plans/rules/slot-lists';
import type { LocalMode } from '@/protocol/local';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, partsOf, wallTime } from '@/services/wall-time';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noPlans, type LocalPlanFields, type LocalPlans } from './plan-records';

/**
 * Plans that a gateway holds while the server may know others, by the ID of the device. No stored plan stands beside
 * one in its device's record, so none can be named to the server by a wrong position.
 */
export const direct = reactive(new Map<string, LocalPlanFields>());

/** The gateway has taken this plan, or has told it: it is the device's only one. */
export function keepDirectPlan(device: EndDeviceRecord, plan: LocalPlanFields): void {
  direct.set(device.macaddr, plan);
  Object.assign(device, plan);
}

/** The server has given the gateway something else: until its list comes, nothing is known of the device's plans. */
export function dropDirectPlan(device: EndDeviceRecord): void {
  direct.delete(device.macaddr);
  Object.assign(device, noPlans());
}

/** Puts the direct plans into devices that come from the server; one that the server has too is direct no longer. */
export function restoreDirectPlans(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    const plan = direct.get(device.macaddr);
    if (plan && keepsTo(device, plan, gateway)) direct.delete(device.macaddr);
    else Object.assign(device, plan);
  }
}

/** Whether a plan is one that a record has in force, as far as a gateway can tell two plans apart. */
export function keepsTo(device: EndDeviceRecord, plan: LocalPlanFields, gateway: GatewayRecord): boolean {
  const [held] = onGateway({ ...device, ...plan }, gateway);
  const stored = onGateway(device, gateway);
  return held ? stored.includes(held) : !stored.length;
}

/** The plans in force, each as a text of what comes back from a gateway. That may have dropped the dates gone by. */
function onGateway(device: EndDeviceRecord, gateway: GatewayRecord): string[] {
  const mode = device.currentMode;
  if (mode === 'N' || mode === 'Z') return [];
  const time = gatewayTime(gateway) ?? fromPhoneStamp(Date.now());
  const place = { firmware: extractGVer(gateway.gVer), month: partsOf(time).X };
  return inForce(device, mode).map((plan) => {
    const fields = decodePlan({ mode, ...encodePlan(mode, plan, place) });
    return JSON.stringify({ ...fields, delayMode: fields.delayMode.filter((slot) => wallTime(slot) > time) });
  });
}

function inForce(device: EndDeviceRecord, mode: LocalMode): LocalPlans[LocalMode][] {
  if (mode === 'M') return device.manualMode.slice(0, 1);
  return chosenPlans(device, mode) as LocalPlans[LocalMode][];
}
