import { reactive } from 'vue';
import { extractGVer } from '@/app/garden/capabilities';
import { clearMarks } from '@/app/garden/interval-plans';
import { requestTree } from '@/app/link/link';
import { isPlanMode } from '@/devices/list/work-mode';
import { isWatering } from '@/devices/live/live-run';
import { spanOf } from '@/plans/rules/pulses';
import { chosenPlans } from '@/plans/rules/slot-lists';
import type { LocalMode } from '@/protocol/local';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, MINUTE, partsOf, wallTime, type WallTime } from '@/services/wall-time';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noMode, noPlans, type LocalPlanFields, type LocalPlans } from './plan-records';

/**
 * What a gateway holds while the server may know otherwise, by the ID of the device. No stored plan stands beside a
 * direct one in its device's record, so none can be named to the server by a wrong position. Where the gateway holds
 * none, the stored plans are shown, but none as in force.
 */
export const direct = reactive(new Map<string, LocalPlanFields>());

/** The plan on a device's page is the gateway's, and none that the server stores. */
export const showsDirectPlan = ({ macaddr }: EndDeviceRecord): boolean =>
  isPlanMode(direct.get(macaddr)?.currentMode ?? 'N');

/** The gateway has taken this plan, or has told it: it is the device's only one. */
export function keepDirectPlan(device: EndDeviceRecord, plan: LocalPlanFields): void {
  replaceShown(device, plan);
  direct.set(device.macaddr, plan);
}

/** The server has given the gateway something else: until its list comes, nothing is known of the plans it hid. */
export function dropDirectPlan(device: EndDeviceRecord): void {
  replaceShown(device, noPlans());
  direct.delete(device.macaddr);
}

/** A direct plan or watering has ended: the server's list brings the stored plans that it hid. */
export function recallStoredPlans(gateway: GatewayRecord | undefined, device: string): void {
  const plan = direct.get(device);
  if (plan && isIdle(plan) && gateway?.status === 'Connected') requestTree();
}

/** Puts the direct plans into devices that come from the server; one that the server has too is direct no longer. */
export function restoreDirectPlans(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    const plan = direct.get(device.macaddr);
    if (!plan) continue;
    const isOver = (fields: LocalPlanFields) =>
      isIdle(fields) || (!isWatering(device) && hasRunOut(fields, timeAt(gateway)));
    if (keepsTo(device, plan, gateway) || (isOver(plan) && isOver(device))) {
      direct.delete(device.macaddr);
      continue;
    }
    // Its end may not have been heard.
    if (isOver(plan)) plan.manualMode[0].action = false;
    layOver(device, plan);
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
  const time = timeAt(gateway);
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

function replaceShown(device: EndDeviceRecord, plan: LocalPlanFields): void {
  if (showsDirectPlan(device)) Object.assign(device, noPlans());
  layOver(device, plan);
}

function layOver(device: EndDeviceRecord, plan: LocalPlanFields): void {
  if (!isIdle(plan)) return void Object.assign(device, plan);
  Object.assign(device, noMode, { currentMode: plan.currentMode, manualMode: plan.manualMode });
  clearMarks(device);
}

/** No plan, or an instant watering that is off. */
const isIdle = ({ currentMode, manualMode }: LocalPlanFields): boolean =>
  currentMode === 'N' || (currentMode === 'M' && !manualMode?.[0]?.action);

/** An instant watering whose time is up. It may have begun at the very end of the minute that it names. */
function hasRunOut({ currentMode, manualMode }: LocalPlanFields, time: WallTime): boolean {
  if (currentMode !== 'M') return false;
  const [{ duration, eco, ecoOn, ecoOff, Y, X = 1, Z = 1, H, M }] = manualMode;
  if (!duration || !Y) return false;
  const minutes = spanOf(duration, eco ? { on: ecoOn || 1, off: ecoOff || 1 } : undefined);
  return wallTime({ Y, X, Z, H, M }) + (minutes + 1) * MINUTE <= time;
}

const timeAt = (gateway: GatewayRecord): WallTime => gatewayTime(gateway) ?? fromPhoneStamp(Date.now());
