import type { DeviceAt } from '@/app/garden/find-device';
import { isBetween } from '@/app/input/ask-for-number';
import { refuseEntry } from '@/app/input/refused-entry';
import { refuseIf } from '@/app/link/guards';
import { mostPulses } from '@/plans/checks/limits';
import type { TypedAmounts } from '@/plans/checks/mark-fault';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { refusesToStore } from '@/plans/checks/soundness';
import { draft, draftAt } from '@/plans/editor/draft';
import type { EcoSettings } from '@/plans/editor/eco-settings';
import { recordOf } from '@/plans/editor/save-plan';
import { refusesPast } from '@/plans/modes/calendar';
import type { SlotEntry } from '@/plans/modes/mode-traits';
import { durationFault, toSeconds, type TypedTime } from '@/plans/rules/durations';
import { pulseCount, toPulses } from '@/plans/rules/pulses';
import { listKeys, planLists, slotsIn, type AnyPlan } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import { LAST_MINUTE_OF_DAY } from '@/protocol/limits';
import { systemParameters } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { MINUTE } from '@/services/wall-time';

// What the editors check on the home network, beside their usual checks. A check that refuses tells the user why, and
// returns true.

/**
 * A gateway takes whole minutes only: seconds would be cut off, and a volume would leave its slot without any length.
 */
export function refusesTooFine(mode: PlanMode, plan: AnyPlan): boolean {
  const slots = listKeys[mode].flatMap((key) => slotsIn(plan, key));
  const seconds = [...slots.map(({ S }) => S), ...(plan.eco ? [plan.ecoOnS, plan.ecoOffS] : [])];
  const isFiner = plan.wType === 'v' || slots.some(({ D }) => !D) || seconds.some((count = 0) => count > 0);
  return refuseIf(isFiner, Lan.note, words.wholeMinutesOnly)();
}

export function refusesNoDuration(_: DeviceAt, { time }: SlotEntry): boolean {
  if (!time.minutes) refuseEntry(time, 'minutes');
  return refuseIf(!time.minutes, Lan.invalidDur, Lan.emptyDur)();
}

/** The gateway gets the plan at once, so a slot may still start in the present minute. */
export const refusesPastMinute = (at: DeviceAt, entry: SlotEntry): boolean => refusesPast(at, entry, MINUTE);

/** The gateway gets each pulse as a slot. It gets one month of a month plan, and the whole of any other plan. */
export function refusesTooManyPulses({ gateway, device }: DeviceAt, { list, time }: SlotEntry): boolean {
  const { mode, lists, eco } = draft.value!;
  if (!eco.status || durationFault(time)) return false;
  fillEcoTimes(eco);
  const pulses = toPulses(eco);
  const slots = mode === 'Y' ? lists[list] : Object.values(lists).flat();
  const lengths = [toSeconds(time), ...slots.map(({ D = 0 }) => D * 60)];
  const count = lengths.reduce((sum, length) => sum + pulseCount(length, pulses), 0);
  const most = mostPulses(gateway, device, mode);
  return refusesFault(count > most ? ['planFull', most] : undefined);
}

/** Corrects the eco times and checks the pulses when the user has turned the eco switch, or left one of its fields. */
export function settleDraftEco(): void {
  if (draft.value) raiseEcoTimes(draft.value.eco);
  refusesDraftPulses();
}

/** Refuses slots that don't fit the eco settings in the editor. Without eco each slot was checked when it was added. */
export function refusesDraftPulses(): boolean {
  const [plan, at] = [draft.value, draftAt.value];
  if (!plan || !at) return false;
  fillEcoTimes(plan.eco);
  return refusesUnsoundPulses(at, plan.mode, recordOf(plan, at.device), { eco: plan.eco });
}

/**
 * Refuses a plan with more pulses than can be sent from here. The server takes more if the device makes them itself.
 */
export const refusesUnsoundPulses = (at: DeviceAt, mode: PlanMode, plan: AnyPlan, typed?: TypedAmounts): boolean =>
  !!plan.eco && refusesToStore(at, planLists(mode, plan), typed);

/** An eco time that the user has left missing or out of range becomes the shortest. */
export function raiseEcoTimes({ on, off }: EcoSettings): void {
  const { valveOnMin, valveOffMin } = systemParameters.value;
  if (!isWithinDay(on, valveOnMin)) on.minutes = valveOnMin;
  if (!isWithinDay(off, valveOffMin)) off.minutes = valveOffMin;
}

/**
 * Corrects eco times only if no gateway would take them: a stored plan may have shorter ones than can be typed here.
 */
export function fillEcoTimes(eco: EcoSettings): void {
  if (!isWithinDay(eco.on, 1) || !isWithinDay(eco.off, 1)) raiseEcoTimes(eco);
}

const isWithinDay = ({ minutes }: TypedTime, least: number): boolean => isBetween(minutes, least, LAST_MINUTE_OF_DAY);
