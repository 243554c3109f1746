import { markRaw, reactive, watchSyncEffect } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import type { Sent } from '@/app/link/commands';
import { mainState } from '@/app/screen/main-state';
import { plainCopy } from '@/app/values/plain-copy';
import { planAt, type AnyPlan } from '@/plans/rules/slot-lists';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import { contentOf } from '@/protocol/plan-content';
import type { EndDeviceRecord } from '@/protocol/records';

/**
 * A plan that an editor, a form or a question is about. Plans have no IDs, names need not be unique, and other phones
 * move them up by deleting others: so a plan is known by its record, and in a new list by its content.
 */
export interface PlanHandle {
  /** The device's ID. */
  readonly device: string;
  readonly mode: PlanMode;
  /** Where a device has several plans of the mode: the list as it was last seen, and the record in it. */
  list?: AnyPlan[];
  record?: AnyPlan;
  /** The plan that was sent to take its place. A new device list may hold it before the answer has come. */
  sentPlan?: AnyPlan;
}

interface FoundPlan {
  at: DeviceAt;
  index: number;
  plan: AnyPlan;
}

const state = mainState((): { handles?: PlanHandle[]; sentPlans: [PlanHandle, AnyPlan][] } => ({ sentPlans: [] }));

const senders = new WeakMap<Sent, { handle: PlanHandle; plan: AnyPlan }>();

/** A handle that stays with the plan at a position. Without an `index` it is for a plan that is not stored yet. */
export function planHandle(device: EndDeviceRecord, mode: PlanMode, index = -1): PlanHandle {
  const list = listOf(device, mode);
  const record = list?.[index];
  const known = record && state.handles?.find((handle) => handle.record === record);
  if (known) return known;
  const handle = markRaw({ device: device.macaddr, mode, list, record });
  if (list) state.handles = [...(state.handles ?? []), handle];
  return handle;
}

/** Where a plan is now; undefined if it is gone, or not stored yet. */
export function findPlan({ device, mode, record }: PlanHandle): FoundPlan | undefined {
  const at = findDevice(device);
  if (!at) return undefined;
  const index = listOf(at.device, mode)?.indexOf(record!) ?? 0;
  const plan = planAt(at.device, mode, index);
  return plan && { at, index, plan };
}

/** Notes that the command `sent` stores `plan`, in the place of the plan that `handle` stands for. */
export function noteSentPlan(handle: PlanHandle, plan: AnyPlan, sent: Sent): void {
  handle.sentPlan = plainCopy(plan);
  senders.set(sent, { handle, plan: handle.sentPlan });
  state.sentPlans.push([handle, handle.sentPlan]);
}

/** What this phone has sent for a plan's device and mode. The server may hold any of it, also if no answer came. */
export const plansSentFor = ({ device, mode }: PlanHandle): AnyPlan[] =>
  state.sentPlans.flatMap(([handle, plan]) => (handle.device === device && handle.mode === mode ? plan : []));

/** The handle that `noteSentPlan` has noted for a command. */
export const handleSentWith = (sent: Sent | undefined): PlanHandle | undefined => sent && senders.get(sent)?.handle;

/** The plan that the command stores, as it was when it was sent. */
export const planAsSent = (sent: Sent): AnyPlan | undefined => senders.get(sent)?.plan;

/**
 * Puts a plan at a position. All handles of the plan that stood there now stand for the new one. So does `sender`, the
 * handle of the editor or form that sent the plan.
 */
export function storePlan(list: AnyPlan[], index: number, plan: AnyPlan, sender?: PlanHandle): void {
  const before = list[index];
  const heirs = state.handles?.filter((handle) => handle === sender || (before && handle.record === before)) ?? [];
  for (const handle of heirs) handle.record = reactive(plan);
  if (sender) sender.sentPlan = undefined;
  list[index] = plan;
}

watchSyncEffect(() => state.handles?.forEach(followIntoNewList));

/** A new device list has new records: finds the one that holds the same plan as before, or the plan that was sent. */
function followIntoNewList(handle: PlanHandle): void {
  const device = findDevice(handle.device)?.device;
  const list = device && listOf(device, handle.mode);
  if (!list || list === handle.list) return;
  const before = handle.list!;
  const position = before.indexOf(handle.record!);
  const wasStored = handle.sentPlan && equalIn(list, handle.sentPlan).length > equalIn(before, handle.sentPlan).length;
  const wanted = wasStored ? handle.sentPlan : before[position];
  const equal = wanted ? equalIn(list, wanted) : [];
  // If several plans are alike, a new one is the last of them.
  const record = equal.includes(list[position]) ? list[position] : equal.at(position < 0 ? -1 : 0);
  change(handle, { list, record });
  if (wasStored) handle.sentPlan = undefined;
}

const listOf = ({ timerMode, intervalMode }: EndDeviceRecord, mode: PlanMode): AnyPlan[] | undefined =>
  mode === 'T' ? timerMode : mode === 'I' ? intervalMode : undefined;

const equalIn = (list: AnyPlan[], plan: AnyPlan): AnyPlan[] => list.filter((other) => areAlike(other, plan));

/** Whether two plans have the same content. Fields that the server has added don't count. */
export const areAlike = (one: AnyPlan, other: AnyPlan): boolean =>
  JSON.stringify(contentOf(one)) === JSON.stringify(contentOf(other));
