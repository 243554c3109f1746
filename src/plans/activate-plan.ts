/*
 * Starts, ends and deletes the stored plans of a device. Each order looks the device up anew by
 * its address, passes its checks through `refused`, and only then goes to the traits of the plan's
 * mode. Two functions wait for the user in between; they note the plan beforehand and let
 * `positionNow` find where it stands afterwards, because an index may be outdated by then.
 */
import { checkContractorStatus, gatewayOffline, outOfReach, phoneOffline, refused, stopIf } from '@/app/guards';
import type { PickedDate } from '@/app/date-picker';
import { ask, joinText } from '@/app/pop-ups';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/authentication';
import { traitsOf } from './modes';
import { placeOf } from './place';
import { planAt, planLists, type AnyPlan } from './rules/slot-lists';
import { cantStart } from './soundness';
import { positionNow } from './standing';

/** Has a device keep to a plan from now on. */
export function activatePlan(mode: PlanMode, { macaddr }: EndDeviceRecord, index: number, start?: PickedDate): void {
  const at = placeOf(macaddr);
  const plan = at && planAt(at.device, mode, index);
  if (!plan) return;
  // `cantStart` decides for a mode that has no `refusesStart`, and also where that one returns
  // undefined or null.
  const isUnfit = () => traitsOf(mode).refusesStart?.(at, index, start) ?? cantStart(at, planLists(mode, plan));
  if (refused(phoneOffline, outOfReach(at.gateway, at.device), isUnfit, checkContractorStatus)) return;
  traitsOf(mode).activate(at, index, start);
}

/** Activates a plan if the user says so, wherever it stands by then; a date is that of its first day. */
export async function activateIfWanted(
  mode: PlanMode,
  device: EndDeviceRecord,
  index: number,
  answer: Promise<PickedDate | boolean | undefined>,
): Promise<void> {
  const plan = planAt(device, mode, index)!;
  const wanted = await answer;
  // A "no" and a device that is gone meanwhile both end here without a message.
  const now = wanted && placeOf(device.macaddr)?.device;
  if (!now) return;
  const position = positionNow(now, mode, index, plan);
  if (refused(stopIf(position === undefined, Lan.note, words.planGone))) return;
  // An answer of `true` carries no date, so the start stays undefined.
  activatePlan(mode, now, position!, wanted === true ? undefined : wanted);
}

/** Ends a plan; it stays stored. */
export function deactivatePlan(mode: PlanMode, { macaddr }: EndDeviceRecord, index: number): void {
  const at = placeOf(macaddr);
  if (!at || refused(phoneOffline, outOfReach(at.gateway, at.device), checkContractorStatus)) return;
  traitsOf(mode).deactivate(at, index);
}

/** Deletes a plan, also while its device can't be reached. */
export async function deletePlan(mode: PlanMode, device: EndDeviceRecord, index: number): Promise<void> {
  const plan = planAt(device, mode, index);
  if (!plan || refused(phoneOffline) || !(await isConfirmed(mode, plan))) return;
  const at = placeOf(device.macaddr);
  const now = at && positionNow(at.device, mode, index, plan);
  // The phone is checked again because the question may have stood open for long. Comparing with
  // undefined matters: position 0 is a plan too.
  if (now === undefined || refused(phoneOffline, gatewayOffline(at!.gateway), checkContractorStatus)) return;
  traitsOf(mode).remove(at!, now);
}

const isConfirmed = (mode: PlanMode, { name = '' }: AnyPlan): Promise<boolean> =>
  mode === 'T'
    ? ask(Lan.delTimerTitle, joinText(Lan.delCheck, { name }, Lan.delCheck2))
    : ask(Lan.note, Lan.deletePlan);
