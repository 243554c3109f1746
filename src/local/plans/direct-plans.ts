import { reactive, ref, toRaw, watch } from 'vue';
import { extractGVer } from '@/app/garden/capabilities';
import { isPlanMode } from '@/devices/list/work-mode';
import { isWatering } from '@/devices/live/live-run';
import { spanOf } from '@/plans/rules/pulses';
import { chosenPlans } from '@/plans/rules/slot-lists';
import { change } from '@/protocol/change';
import { tsdS } from '@/protocol/limits';
import type { LocalMode } from '@/protocol/local';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { gateways } from '@/services/nexora';
import { linked } from '@/services/socket';
import { fromPhoneStamp, MINUTE, partsOf, wallTime, type WallTime } from '@/services/wall-time';
import { decodePlan } from './plan-decoding';
import { encodePlan } from './plan-encoding';
import { noMode, noPlans, type LocalPlanFields, type LocalPlans } from './plan-records';

/** What a gateway holds while the server may know otherwise, by the ID of the device. */
export const direct = reactive(new Map<string, LocalPlanFields>());

/** Counts the occasions after which a gateway may keep to other plans than this page shows. */
export const doubts = ref(0);

/** What the server says of a device's plans, by the record that shows what the gateway holds instead. */
const covered = new WeakMap<EndDeviceRecord, object>();

/** The plan on a device's page is the gateway's, and none that the server stores. */
export const showsDirectPlan = ({ macaddr }: EndDeviceRecord): boolean =>
  isPlanMode(direct.get(macaddr)?.currentMode ?? 'N');

/** Has the gateway asked what its devices keep to, once the user waits for nothing. */
export const doubtPlans = (): void => void doubts.value++;

/** The gateway has taken this plan: it is the device's only one. */
export function keepDirectPlan(device: EndDeviceRecord, plan: LocalPlanFields): void {
  cover(device, plan);
  direct.set(device.macaddr, plan);
}

/** The server has given the gateway something else. */
export function dropDirectPlan(device: EndDeviceRecord): void {
  uncover(device);
  direct.delete(device.macaddr);
}

/** Puts the direct plans into devices that come from the server. */
export function restoreDirectPlans(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    const plan = direct.get(device.macaddr);
    if (plan) compareWithServer(gateway, device, plan);
  }
}

/** The gateway tells what it holds. A plan that went there from here knows more: its name, its eco settings. */
export function keepToldPlan(gateway: GatewayRecord, device: EndDeviceRecord, told: LocalPlanFields): void {
  if (goesOn(gateway, device, told)) device.manualMode[0].action = true;
  const sent = direct.get(device.macaddr);
  const isSame = sent && keepsTo({ ...device, ...sent }, told, gateway);
  compareWithServer(gateway, device, isSame ? sent : told);
}

/** Ends the waterings that have run out where no server tells of it: the direct ones, and all while a link is down. */
export function watchDirectWaterings(): void {
  watch(now, () => {
    for (const gateway of gateways.value) {
      for (const device of gateway.pendravel ?? []) {
        const plan = direct.get(device.macaddr) ?? (isUnheard(gateway) && device);
        // The device may have gone back to its plan.
        if (plan && endPastWatering(gateway, device, plan)) doubtPlans();
      }
    }
  });
}

/** The server can't tell of this gateway now. */
export const isUnheard = ({ status }: GatewayRecord): boolean => !linked.value || status === 'Not connected';

/** For want of reports a watering counts as over, though its gateway knows better. */
function goesOn(gateway: GatewayRecord, device: EndDeviceRecord, told: LocalPlanFields): boolean {
  if (device.currentMode !== 'M' || !isIdle(device) || isIdle(told)) return false;
  const running = { ...device, manualMode: [{ ...device.manualMode[0], action: true }] };
  return keepsTo(running, told, gateway) && !hasRunOut(running, timeAt(gateway));
}

/** A plan that the server has too is direct no longer, and shown in the server's form, with all that the gateway lacks. */
function compareWithServer(gateway: GatewayRecord, device: EndDeviceRecord, plan: LocalPlanFields): void {
  uncover(device);
  // Of a gateway without its key the server has told nothing yet.
  const isShared = () => !!gateway._id && keepsTo(device, plan, gateway);
  // The gateway doesn't tell the pauses of a watering, which make it longer. The server does.
  if (!isShared()) endPastWatering(gateway, device, plan);
  if (isShared()) direct.delete(device.macaddr);
  else keepDirectPlan(device, plan);
}

/**
 * Whether a record has the same plan in force, as far as a gateway can tell two plans apart. Nothing is in force in any
 * record without a plan, also after an instant watering.
 */
export function keepsTo(device: EndDeviceRecord, plan: LocalPlanFields, gateway: GatewayRecord): boolean {
  // Its plan may have been deleted from here: until the server has heard of that, only the mode is left.
  if (isPlanMode(device.currentMode) && isIdle(plan)) return false;
  const [held] = onGateway({ ...device, ...plan }, gateway);
  const stored = onGateway(device, gateway);
  return held ? stored.includes(held) : !stored.length;
}

/** The plans in force, each as a text of what comes back from a gateway. That may have dropped the dates gone by. */
export function onGateway(device: EndDeviceRecord, gateway: GatewayRecord): string[] {
  const mode = device.currentMode;
  if (mode === 'N' || mode === 'Z' || isIdle(device)) return [];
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

/** Only a plan hides the stored ones: else one of them could be named to the server by a wrong position. */
function cover(device: EndDeviceRecord, plan: LocalPlanFields): void {
  uncover(device);
  const fields = Object.keys(noPlans()) as (keyof LocalPlanFields)[];
  covered.set(toRaw(device), Object.fromEntries(fields.map((field) => [field, device[field]])));
  if (isPlanMode(plan.currentMode)) return void change(device, plan);
  const { currentMode, manualMode } = plan;
  const intervalMode = (device.intervalMode ?? []).map((stored) => ({ ...stored, act: false }));
  // Only the server ends the pause that it keeps.
  change(device, { ...noMode, currentMode, manualMode, intervalMode, susFlag: device.susFlag });
}

function uncover(device: EndDeviceRecord): void {
  change(device, covered.get(toRaw(device)));
  covered.delete(toRaw(device));
}

/** No plan, or an instant watering that is off. */
export const isIdle = ({ currentMode, manualMode }: LocalPlanFields): boolean =>
  currentMode === 'N' || (currentMode === 'M' && !manualMode?.[0]?.action);

/** An instant watering whose time is up is off, heard or unheard; true when this ends it. */
function endPastWatering(gateway: GatewayRecord, device: EndDeviceRecord, plan: LocalPlanFields): boolean {
  const isPast = !isIdle(plan) && !isWatering(device) && hasRunOut(plan, timeAt(gateway));
  if (isPast) plan.manualMode[0].action = false;
  return isPast;
}

/** It may have begun when its device woke up, from the very end of the minute that it names. */
function hasRunOut({ currentMode, manualMode }: LocalPlanFields, time: WallTime): boolean {
  if (currentMode !== 'M') return false;
  const [{ duration, multi, eco, ecoOn, ecoOff, Y, X = 1, Z = 1, H, M }] = manualMode;
  if (!duration || multi || !Y) return false;
  const minutes = spanOf(duration, eco ? { on: ecoOn || 1, off: ecoOff || 1 } : undefined);
  return wallTime({ Y, X, Z, H, M }) + (minutes + 1) * MINUTE + tsdS * 1000 <= time;
}

const timeAt = (gateway: GatewayRecord): WallTime => gatewayTime(gateway) ?? fromPhoneStamp(Date.now());
