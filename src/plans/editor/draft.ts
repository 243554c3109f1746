import { computed } from 'vue';
import { wateringTypeOf } from '@/app/garden/capabilities';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { selectedDevice } from '@/app/garden/shown';
import type { PickedTime } from '@/app/input/time-picker';
import { mainState } from '@/app/screen/main-state';
import { closePanel, leaving, openPanel, shownPanel } from '@/app/screen/panels';
import { errorPopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { takesSeconds } from '@/plans/checks/limits';
import { usersWeek } from '@/plans/modes/list-names';
import type { SlotEntry } from '@/plans/modes/mode-traits';
import { modes } from '@/plans/modes/modes';
import { listKeys, planAt, slotsIn, type AnyPlan, type AnySlot, type OwnFields } from '@/plans/rules/slot-lists';
import { findPlan, planHandle, type PlanHandle } from '@/plans/stored/plan-handle';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import type { WateringType } from '@/protocol/records';
import { calendarDraft, setElapsed } from '@/services/calendar-marks';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan } from '@/services/texts';
import { fromPhoneStamp, partsOf } from '@/services/wall-time';
import { ecoSettings, type EcoSettings } from './eco-settings';
import { editing } from './editing';
import { todayAt } from './today';

/** A plan in the editor. */
export interface PlanDraft {
  mode: PlanMode;
  /** The handle of the plan that the draft changes or becomes. The answer to a save has the same handle. */
  ref: PlanHandle;
  /** The plan as it was stored; undefined for a new one. */
  stored?: AnyPlan;
  /** Where a device has only one plan of the mode: the one that a new plan replaces, as it was when the editor opened. */
  replaced?: AnyPlan;
  /** The slots, under the `listKeys` of the mode. */
  lists: Record<string, AnySlot[]>;
  wType: WateringType;
  eco: EcoSettings;
  ownFields: OwnFields;
  /** The next slot, as the user enters it. */
  entry: SlotEntry;
  /** The entry as it was at first, or when the last slot was added. */
  entryBefore: string;
  /** The slots were changed since the editor opened. */
  touched: boolean;
  /** Eco settings and own fields as they were when the editor opened. */
  before: string;
}

interface EditorState {
  /** The key of the draft in the editor. */
  open?: string;
  /**
   * By mode and device. A new plan that was left with the arrow stays here, and is shown again when the user creates
   * the device's next one.
   */
  drafts: Partial<Record<string, PlanDraft>>;
  /** The start time last picked in any editor. */
  start: PickedTime;
}

const state = mainState((): EditorState => ({ drafts: {}, start: timeNow() }));

/** The plan in the open editor. */
export const draft = computed(() => (state.open ? state.drafts[state.open] : undefined));

/** The device that the draft is for, with its gateway. */
export const draftAt = computed<DeviceAt | undefined>(() => draft.value && findDevice(draft.value.ref.device));

/** A stored plan can be saved once something has changed. */
export const canSave = computed(
  () => !!draft.value && (!draft.value.stored || draft.value.touched || settingsOf(draft.value) !== draft.value.before),
);

/** A slot was entered, and isn't in the plan yet. */
export const hasNewEntry = computed(
  () => !!draft.value && JSON.stringify(draft.value.entry) !== draft.value.entryBefore,
);

/** Opens the editor for a new plan of the selected device, or for a stored one. */
export function openEditor(mode: PlanMode, index?: number): void {
  const at = selectedDevice.value && findDevice(selectedDevice.value.macaddr);
  if (!at) return;
  const stored = index === undefined ? undefined : plainCopy(planAt(at.device, mode, index));
  if (stored && editing.refusesPlan?.(mode, stored)) return;
  if (stored?.wType === 'v' && !takesVolumes(at)) {
    return void errorPopUp(Lan.note, at.device.fms === 'off' ? Lan.errText2 : Lan.errText1);
  }
  const key = keyFor(mode, at.device.macaddr);
  state.drafts[key] = stored ? storedDraft(at, planHandle(at.device, mode, index), stored) : newDraft(at, mode);
  state.open = key;
  if (mode === 'D') watchElapsed(at);
  openPanel(modes[mode].panel);
}

/** Forgets the plan in the editor, and leaves it. */
export function discardDraft(): void {
  if (!draft.value) return;
  const { panel } = modes[draft.value.mode];
  endEditing();
  closePanel(panel);
}

/** Forgets the new plan that was left for a device; one that is in the editor stays. */
export function forgetLeftDraft(mode: PlanMode, deviceId: string): void {
  const key = keyFor(mode, deviceId);
  if (key !== state.open || shownPanel.value !== modes[mode].panel) delete state.drafts[key];
}

/**
 * Closes the editor of a draft that was stored. But after a late answer the user has already read that saving failed:
 * the editor stays open, now for the stored plan.
 */
export function closeSavedDraft(handle: PlanHandle, plan: AnyPlan, late?: boolean): void {
  const saved = state.drafts[keyFor(handle.mode, handle.device)];
  if (saved?.ref !== handle) return;
  if (saved === draft.value && !late) return discardDraft();
  saved.stored = plainCopy(plan);
  forgetLeftDraft(handle.mode, handle.device);
}

/** The position of the plan that a draft changes; undefined for a new plan, or if the plan is gone meanwhile. */
export const editedIndex = (plan: PlanDraft): number | undefined =>
  isNew(plan) ? undefined : findPlan(plan.ref)?.index;

export const countSlots = ({ lists }: PlanDraft): number => Object.values(lists).flat().length;

/** Offers this start time again in every editor. */
export function keepStart(start: PickedTime): void {
  state.start = start;
  if (draft.value) draft.value.entry.start = start;
}

/** The arrow keeps a new plan for later, and drops the changes of a stored one. */
for (const { panel } of Object.values(modes)) {
  leaving[panel] = () => endEditing({ keep: !!draft.value && isNew(draft.value) });
}

export const takesVolumes = ({ gateway, device }: DeviceAt): boolean => wateringTypeOf(device, gateway.gVer) === 'v';

const keyFor = (mode: PlanMode, deviceId: string): string => mode + deviceId;

/** Whether a draft's plan is not stored yet. A new device list may contain the plan although the answer never came. */
const isNew = ({ stored, ref }: PlanDraft): boolean => !stored && !ref.record;

function endEditing({ keep = false } = {}): void {
  if (state.open && !keep) delete state.drafts[state.open];
  state.open = undefined;
  change(calendarDraft, { gateway: '', slots: [] });
}

function storedDraft(at: DeviceAt, handle: PlanHandle, stored: AnyPlan): PlanDraft {
  const { mode } = handle;
  const slots = (key: string) =>
    plainCopy(slotsIn(stored, key)).map(takesSeconds(at.device) ? (slot) => slot : inMinutes);
  const lists = Object.fromEntries(listKeys[mode].map((key) => [key, slots(key)]));
  return withSettings(at, { mode, ref: handle, stored, lists, wType: stored.wType === 'v' ? 'v' : 'd' });
}

/** A plan that was copied from another kind of device may have seconds, which this device leaves out. */
const inMinutes = (slot: AnySlot): AnySlot => (slot.S ? { ...slot, S: 0 } : slot);

function newDraft(at: DeviceAt, mode: PlanMode): PlanDraft {
  const left = state.drafts[keyFor(mode, at.device.macaddr)];
  if (left && canGoOn(left, at)) return withSettings(at, { mode, ref: left.ref, lists: left.lists, wType: left.wType });
  const lists = Object.fromEntries(listKeys[mode].map((key) => [key, []]));
  const byVolume = takesVolumes(at) && modes[mode].newType?.(at.device) === 'v';
  return withSettings(at, { mode, ref: planHandle(at.device, mode), lists, wType: byVolume ? 'v' : 'd' });
}

/** Whether a plan that was left can be continued. Its device may have lost the flow meter since. */
const canGoOn = (left: PlanDraft, at: DeviceAt): boolean =>
  isNew(left) && countSlots(left) > 0 && (left.wType === 'd' || takesVolumes(at));

function withSettings(at: DeviceAt, plan: Pick<PlanDraft, 'mode' | 'ref' | 'stored' | 'lists' | 'wType'>): PlanDraft {
  const eco = ecoSettings(at.device, plan.stored);
  const ownFields = modes[plan.mode].ownFields(at, plan.stored);
  const entry = lastEntry(at, plan.mode);
  const before = { before: settingsOf({ eco, ownFields }), entryBefore: JSON.stringify(entry) };
  const replaced = plan.stored ? undefined : plainCopy(planAt(at.device, plan.mode, 0));
  return { ...plan, replaced, eco, ownFields, entry, touched: false, ...before };
}

const settingsOf = ({ eco, ownFields }: Pick<PlanDraft, 'eco' | 'ownFields'>): string =>
  JSON.stringify([eco, ownFields]);

/** A new entry, with the amounts that were entered last for a plan in this mode. */
function lastEntry(at: DeviceAt, mode: PlanMode): SlotEntry {
  const { duration, volume, failSafe } = modes[mode].memoryKeys;
  const kept = (key: string) => Number.parseInt(localStorage.getItem(key) ?? '') || 0;
  const time = { minutes: kept(duration) };
  return {
    list: mode === 'T' ? usersWeek()[0] : listKeys[mode][0],
    date: mode === 'D' ? todayAt(at) : undefined,
    start: state.start,
    time: takesSeconds(at.device) ? { ...time, seconds: kept(`${duration}sec`) } : time,
    volExp: kept(volume) || null,
    fsDur: kept(failSafe) || 60,
  };
}

function timeNow(): PickedTime {
  const { H, M } = partsOf(fromPhoneStamp(Date.now()));
  return { hour: H, min: M };
}

/** Lets the slots run out by the clock of this gateway from now on. */
function watchElapsed({ gateway }: DeviceAt): void {
  const slots = draft.value!.lists.slot as typeof calendarDraft.slots;
  const time = gatewayTime(gateway);
  if (time !== undefined) setElapsed(slots, time);
  change(calendarDraft, { gateway: gateway.macaddr, slots });
}
