import { reactive, ref, toRaw, watch } from 'vue';
import { gatewayFirmware } from '@/app/garden/capabilities';
import { isIdle, isInstantOn, isPlanMode } from '@/devices/list/work-mode';
import { isWatering } from '@/devices/live/live-run';
import { spanOf } from '@/plans/rules/pulses';
import { chosenPlans } from '@/plans/rules/slot-lists';
import { change } from '@/protocol/change';
import { tsdS } from '@/protocol/limits';
import type { LocalMode } from '@/protocol/local';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { linked } from '@/services/socket';
import { fromPhoneStamp, MINUTE, partsOf, wallTime, type WallTime } from '@/services/wall-time';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noMode, noPlans, type LocalPlanFields, type LocalPlans } from './plan-records';

/**
 * Direct plans, by the ID of the device: what its gateway holds while the server tells something else, or may do so.
 * That can also be an instant watering, or no plan at all.
 */
export const directPlans = reactive(new Map<string, LocalPlanFields>());

/** The direct plans that this page has sent. An instant watering among them leads back to no plan. */
const sentPlans = new WeakSet<LocalPlanFields>();

/** Counts the occasions after which a gateway may keep to other plans than this page shows. */
export const doubts = ref(0);

/** For a record that shows a direct plan: the fields that the server has told. */
const storedFields = new WeakMap<EndDeviceRecord, object>();

/** Whether a device's page shows a direct plan in place of those that the server stores. */
export const showsDirectPlan = ({ macaddr }: EndDeviceRecord): boolean =>
  isPlanMode(directPlans.get(macaddr)?.currentMode ?? 'N');

/** Makes the app ask the gateway again which plans it holds, as soon as the user waits for nothing. */
export const doubtPlans = (): void => void doubts.value++;

/** Keeps a plan that the gateway has taken from this page, and shows it. */
export function keepSentPlan(device: EndDeviceRecord, plan: LocalPlanFields): void {
  sentPlans.add(plan);
  keepDirectPlan(device, plan);
}

/**
 * Whether an instant watering may lead back to a plan that this page doesn't know of: a gateway tells nothing of that.
 */
export function mayLeadBack(device: EndDeviceRecord): boolean {
  const plan = toRaw(directPlans.get(device.macaddr));
  return isInstantOn(device) && !!plan && !sentPlans.has(plan);
}

/** Keeps what the gateway holds for a device, and shows it. */
export function keepDirectPlan(device: EndDeviceRecord, plan: LocalPlanFields): void {
  showDirect(device, plan);
  directPlans.set(device.macaddr, plan);
}

/** Forgets a direct plan that an order through the server has replaced, and shows the stored plans again. */
export function dropDirectPlan(device: EndDeviceRecord): void {
  showStored(device);
  directPlans.delete(device.macaddr);
}

/** Puts the direct plans into records that have come from the server. */
export function restoreDirectPlans(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    const plan = directPlans.get(device.macaddr);
    if (plan) compareWithServer(gateway, device, plan);
  }
}

/**
 * Keeps what a gateway tells of a device's plan. If it is the plan that this page has sent, the sent one stays: it has
 * a name and eco settings, which gateways don't tell.
 */
export function keepToldPlan(gateway: GatewayRecord, device: EndDeviceRecord, told: LocalPlanFields): void {
  if (goesOn(gateway, device, told)) device.manualMode[0].action = true;
  const sent = directPlans.get(device.macaddr);
  const isSame = sent && keepsTo({ ...device, ...sent }, told, gateway);
  compareWithServer(gateway, device, isSame ? sent : told);
}

/**
 * Ends waterings whose time is up: those that the server doesn't know, and those of which it can't tell the end, as it
 * can't be heard or doesn't hear the device.
 */
export function watchDirectWaterings(): void {
  watch(now, () => {
    for (const gateway of gateways.value) {
      for (const device of gateway.pendravel ?? []) {
        const isSilent = isUnheard(gateway) || device.status !== 'Connected';
        const plan = directPlans.get(device.macaddr) ?? (isSilent && device);
        // After the watering the device may have gone back to its plan.
        if (plan && endPastWatering(gateway, device, plan)) doubtPlans();
      }
    }
  });
}

/** Whether nothing can be heard from the server about this gateway now. */
export const isUnheard = ({ status }: GatewayRecord): boolean => !linked.value || status === 'Not connected';

/** Whether a watering still runs, as its gateway says, although the page took it for finished when no report came. */
function goesOn(gateway: GatewayRecord, device: EndDeviceRecord, told: LocalPlanFields): boolean {
  if (device.currentMode !== 'M' || !isIdle(device) || isIdle(told)) return false;
  const running = { ...device, manualMode: [{ ...device.manualMode[0], action: true }] };
  return keepsTo(running, told, gateway) && !hasRunOut(running, timeAt(gateway));
}

/** Shows a plan as direct, unless the server tells the same one: its record is shown then, as it holds more fields. */
function compareWithServer(gateway: GatewayRecord, device: EndDeviceRecord, plan: LocalPlanFields): void {
  showStored(device);
  // A gateway whose record has no key is one that the server hasn't told of yet.
  const isShared = () => !!gateway._id && keepsTo(device, plan, gateway);
  // Pauses make a watering longer, and only the server tells them. So the clock ends a watering only if the server
  // doesn't know of it.
  if (!isShared()) endPastWatering(gateway, device, plan);
  if (isShared()) directPlans.delete(device.macaddr);
  else keepDirectPlan(device, plan);
}

/**
 * Whether a record has the same plan in force, as far as a gateway can tell two plans apart. To have no plan and to
 * have finished an instant watering count as the same.
 */
export function keepsTo(device: EndDeviceRecord, plan: LocalPlanFields, gateway: GatewayRecord): boolean {
  // The record may still name the mode of a plan that was deleted on this page: that isn't yet the same as no plan.
  if (isPlanMode(device.currentMode) && isIdle(plan)) return false;
  // Of a master valve not every gateway tells the mode.
  if (device.currentMode === 'Z' && plan.currentMode === 'N') return true;
  const [held] = gatewayFormsOf({ ...device, ...plan }, gateway);
  const stored = gatewayFormsOf(device, gateway);
  return held ? stored.includes(held) : !stored.length;
}

/**
 * The plans in force, each as text in the form of a gateway, or the duty as a master valve. Past dates are left out, as
 * the gateway may have dropped them.
 */
export function gatewayFormsOf(device: EndDeviceRecord, gateway: GatewayRecord): string[] {
  const mode = device.currentMode;
  if (mode === 'Z') return [mode];
  if (mode === 'N' || isIdle(device)) return [];
  const time = timeAt(gateway);
  const format = { firmware: gatewayFirmware(gateway.gVer), month: partsOf(time).X };
  return inForce(device, mode).map((plan) => {
    const fields = decodePlan({ mode, ...encodePlan(mode, plan, format) });
    return JSON.stringify({ ...fields, delayMode: fields.delayMode.filter((slot) => wallTime(slot) > time) });
  });
}

function inForce(device: EndDeviceRecord, mode: LocalMode): LocalPlans[LocalMode][] {
  if (mode === 'M') return device.manualMode.slice(0, 1);
  return chosenPlans(device, mode) as LocalPlans[LocalMode][];
}

/**
 * Writes what the gateway holds into the record. A plan takes the place of the stored ones: beside it they would have
 * other positions than at the server. Without a plan they stay.
 */
function showDirect(device: EndDeviceRecord, plan: LocalPlanFields): void {
  showStored(device);
  const fields = Object.keys(noPlans()) as (keyof LocalPlanFields)[];
  storedFields.set(toRaw(device), Object.fromEntries(fields.map((field) => [field, device[field]])));
  if (isPlanMode(plan.currentMode)) return void change(device, plan);
  const { currentMode, manualMode } = plan;
  const intervalMode = (device.intervalMode ?? []).map((stored) => ({ ...stored, act: false }));
  // The server keeps the pause, and only the server ends it.
  change(device, { ...noMode, currentMode, manualMode, intervalMode, susFlag: device.susFlag });
}

function showStored(device: EndDeviceRecord): void {
  change(device, storedFields.get(toRaw(device)));
  storedFields.delete(toRaw(device));
}

/** Switches off an instant watering whose time is up, even if nothing was heard of its end. True if this did it. */
function endPastWatering(gateway: GatewayRecord, device: EndDeviceRecord, plan: LocalPlanFields): boolean {
  const isPast = !isIdle(plan) && !isWatering(device) && hasRunOut(plan, timeAt(gateway));
  if (isPast) plan.manualMode[0].action = false;
  return isPast;
}

/** The start is told without its seconds, and the device may have begun up to `tsdS` seconds later, when it woke up. */
function hasRunOut({ currentMode, manualMode }: LocalPlanFields, time: WallTime): boolean {
  if (currentMode !== 'M') return false;
  const [{ duration, multi, eco, ecoOn, ecoOff, Y, X = 1, Z = 1, H, M }] = manualMode;
  if (!duration || multi || !Y) return false;
  const minutes = spanOf(duration, eco ? { on: ecoOn || 1, off: ecoOff || 1 } : undefined);
  return wallTime({ Y, X, Z, H, M }) + (minutes + 1) * MINUTE + tsdS * 1000 <= time;
}

const timeAt = (gateway: GatewayRecord): WallTime => gatewayTime(gateway) ?? fromPhoneStamp(Date.now());
