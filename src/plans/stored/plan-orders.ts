import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { isMarked } from '@/app/garden/interval-plans';
import type { PickedDate } from '@/app/input/date-picker';
import type { SendOptions, Sent } from '@/app/link/commands';
import { gatewayOffline, outOfReach, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { onceAgreed } from '@/app/link/once-agreed';
import { onceKnown, type ListedDevice, type Placing } from '@/app/link/once-known';
import { markWhenDone } from '@/app/screen/done-mark';
import { askToRemove, errorPopUp, joinText } from '@/app/screen/pop-ups';
import { isMasterValve, questionOfDuty, zoneValvesOf } from '@/devices/list/master-valves';
import { willReturn } from '@/devices/live/work-ahead';
import { refusesToActivate } from '@/plans/checks/soundness';
import { modes } from '@/plans/modes/modes';
import { chosenPositions, planAt, planLists, type AnyPlan } from '@/plans/rules/slot-lists';
import type { Command } from '@/protocol/commands';
import type { PlanMode } from '@/protocol/device-types';
import { ALL_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { findPlan, planHandle, type PlanHandle } from './plan-handle';
import { standingOf } from './standing';

/**
 * Makes a device keep to a plan from now on. If something stands in the way, the user reads what, and nothing is sent,
 * unless the plan has to end.
 */
export function activatePlan(
  mode: PlanMode,
  at: ListedDevice,
  index: number,
  start?: PickedDate,
  options?: SendOptions<Command>,
): Sent | undefined {
  const plan = planAt(at.device, mode, index);
  if (!plan) return undefined;
  if (refused(phoneOffline, outOfReach(at.gateway, at.device))) return undefined;
  const refusal = modes[mode].refusesStart?.(at, index, start) ?? refusesToActivate(at, planLists(mode, plan));
  if (!refusal) return refused(ownerNotFollowed) ? undefined : modes[mode].activate(at, index, start, options);
  // If the plan is in force, it was changed, and the gateway still waters by the plan as it was before. So the app ends it.
  const mustEnd = refusal === 'overlap' && isMarked(at.device, index);
  if (mustEnd && !refused(ownerNotFollowed)) modes[mode].deactivate(at, index);
  return undefined;
}

/** Activates the plan that the user has chosen, even if its position has changed meanwhile. */
export async function activateChosen(handle: PlanHandle, start?: PickedDate): Promise<Sent | undefined> {
  const { device, mode } = handle;
  let sent: Sent | undefined;
  await onceAgreed(device, (place, isAgreed) => {
    const found = findPlan(handle);
    if (!found) return void (findDevice(device) && errorPopUp(Lan.note, words.planGone));
    const at = { ...found.at, place };
    const isWanted = !refused(outOfReach(at.gateway, at.device)) && isAgreed(questionOfMaster(at));
    if (isWanted) sent = activatePlan(mode, at, found.index, start);
  });
  return sent;
}

/** Asks before a plan ends the duty of a master valve, whose zone valves would stay dry; empty for any other device. */
export const questionOfMaster = ({ gateway, device }: DeviceAt): string =>
  isMasterValve(device) ? questionOfDuty(device, zoneValvesOf(device, gateway)).join('\n\n') : '';

/** Activates a plan if the user's answer is "Yes", or the first day of an interval plan. */
export async function activateIfWanted(
  handle: PlanHandle,
  answer: Promise<PickedDate | boolean | undefined>,
): Promise<Sent | undefined> {
  const wanted = await answer;
  const sent = wanted ? await activateChosen(handle, wanted === true ? undefined : wanted) : undefined;
  if (sent) markWhenDone('activatePlan', [sent]);
  return sent;
}

/** Ends a plan; it stays stored. */
export function deactivatePlan(mode: PlanMode, device: EndDeviceRecord, index: number): void {
  const handle = index === ALL_PLANS ? undefined : planHandle(device, mode, index);
  const deactivate = (place: Placing) => {
    const at = findDevice(device.macaddr);
    const position = handle ? findPlan(handle)?.index : ALL_PLANS;
    if (!at || position === undefined) return;
    // A new device list may have told that the device does something else by now. Then there is nothing to end.
    const inForce = at.device.currentMode === mode ? [ALL_PLANS, ...chosenPositions(at.device, mode)] : [];
    if (!inForce.includes(position)) return;
    // Interval plans can be ended while their device is out of reach. If others go on, `deactivate` refuses that.
    const cutOff = mode === 'I' ? gatewayOffline(at.gateway) : outOfReach(at.gateway, at.device);
    if (!refused(cutOff, ownerNotFollowed)) tellIfUnheard(modes[mode].deactivate({ ...at, place }, position));
  };
  void onceKnown(device.macaddr, deactivate, { stopsWatering: true });
}

/** Deletes a plan, also while its device can't be reached; `remove` sends the command. */
export async function deletePlan(
  mode: PlanMode,
  device: EndDeviceRecord,
  index: number,
  remove = modes[mode].remove,
): Promise<void> {
  const plan = planAt(device, mode, index);
  const handle = planHandle(device, mode, index);
  if (!plan || refused(phoneOffline) || !(await askToDelete(mode, plan))) return;
  const removeFound = (place: Placing) => {
    const found = findPlan(handle);
    if (!found || refused(gatewayOffline(found.at.gateway), ownerNotFollowed)) return;
    const { active, interrupted } = standingOf(found.at.device, mode, found.index);
    const isWateredBy = active || (interrupted && willReturn(found.at.device));
    const sent = remove({ ...found.at, place }, found.index);
    if (isWateredBy) tellIfUnheard(sent);
  };
  void onceKnown(device.macaddr, removeFound, { stopsWatering: true });
}

/** Once the server has ended a plan, tells the user if the device is out of reach: it still waters by that plan. */
function tellIfUnheard(sent: Sent | undefined): void {
  if (sent) watch(() => sent.outcome, tellIfDone, { once: true });

  function tellIfDone(): void {
    const device = findDevice(sent!.about)?.device;
    const isUnheard = sent!.outcome === 'done' && device && device.status !== 'Connected';
    if (isUnheard) errorPopUp(Lan.note, `${device.name}: ${Lan.pnOffline}`);
  }
}

const askToDelete = (mode: PlanMode, { name = '' }: AnyPlan): Promise<boolean> =>
  mode === 'T'
    ? askToRemove(Lan.delTimerTitle, joinText(Lan.delCheck, { name }, Lan.delCheck2))
    : askToRemove(Lan.note, Lan.deletePlan);
