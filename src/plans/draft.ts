import { computed } from 'vue';
import { checkPnVer } from '@/app/capabilities';
import { mainState } from '@/app/main-state';
import { closePanel, leaving, openPanel } from '@/app/panels';
import { errorPopUp } from '@/app/pop-ups';
import { selectedDevice } from '@/app/shown';
import type { PickedTime } from '@/app/time-picker';
import type { PlanMode } from '@/protocol/device-types';
import type { WateringType } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { calendarDraft, setElapsed } from '@/services/calendar-marks';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, partsOf } from '@/services/wall-time';
import { ecoSettings, type EcoSettings } from './eco-settings';
import { takesSeconds } from './limits';
import { weekDays } from './list-names';
import type { SlotEntry } from './mode-traits';
import { modes, traitsOf } from './modes';
import { placeOf, today, type DeviceAt } from './place';
import { listKeys, planAt, slotsIn, type AnyPlan, type AnySlot, type OwnFields } from './rules/slot-lists';

/** The plan in the editor. It belongs to the selected device. */
export interface PlanDraft {
  mode: PlanMode;
  /** The stored plan that it changes: its position, and what it was. A new plan has neither. */
  index?: number;
  stored?: AnyPlan;
  /** Its slots, under the `listKeys` of the mode. */
  lists: Record<string, AnySlot[]>;
  wType: WateringType;
  eco: EcoSettings;
  own: OwnFields;
  /** What the next slot will be. */
  entry: SlotEntry;
  /** Something else was changed than the settings below. */
  touched: boolean;
  /** Eco settings and own fields as they were when the editor opened. */
  before: string;
}

interface EditorState {
  mode?: PlanMode;
  /** A new plan that was left with the arrow waits here for the next one. */
  drafts: Partial<Record<PlanMode, PlanDraft>>;
  /** The start time last picked in any editor. */
  start: PickedTime;
}

const state = mainState((): EditorState => ({ drafts: {}, start: timeNow() }));

/** The plan in the open editor. */
export const draft = computed(() => state.mode && state.drafts[state.mode]);

/** The device that the draft is for, with its gateway. */
export const draftAt = computed<DeviceAt | undefined>(
  () => selectedDevice.value && placeOf(selectedDevice.value.macaddr),
);

/** A stored plan can be saved once something has changed. */
export const canSave = computed(
  () => !!draft.value && (!draft.value.stored || draft.value.touched || settingsOf(draft.value) !== draft.value.before),
);

/** Opens the editor for a new plan of the selected device, or for a stored one. */
export function openEditor(mode: PlanMode, index?: number): void {
  const at = draftAt.value;
  if (!at) return;
  const stored = index === undefined ? undefined : copy(planAt(at.device, mode, index));
  if (stored?.wType === 'v' && !takesVolumes(at)) {
    return void errorPopUp(Lan.note, at.device.fms === 'off' ? Lan.errText2 : Lan.errText1);
  }
  state.drafts[mode] = stored ? storedDraft(at, mode, index!, stored) : newDraft(at, mode);
  state.mode = mode;
  if (mode === 'D') watchElapsed(at);
  openPanel(traitsOf(mode).panel);
}

/** Forgets the plan in the editor, and leaves it. */
export function discardDraft(): void {
  const { mode } = state;
  if (!mode) return;
  dropDraft(mode);
  closePanel(traitsOf(mode).panel);
}

export function dropDraft(mode: PlanMode): void {
  delete state.drafts[mode];
  if (mode === 'D') Object.assign(calendarDraft, { gateway: '', slots: [] });
}

/** The start time is offered again in every editor. */
export function keepStart(start: PickedTime): void {
  state.start = start;
  if (draft.value) draft.value.entry.start = start;
}

/** The arrow keeps a new plan for later, and drops the changes of a stored one. */
for (const [mode, { panel }] of Object.entries(modes)) {
  leaving[panel] = () => {
    if (draft.value?.stored) dropDraft(mode as PlanMode);
  };
}

export const takesVolumes = ({ gateway, device }: DeviceAt): boolean => checkPnVer(device, gateway.gVer) === 'v';

export const copy = <Value>(value: Value): Value =>
  value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);

function storedDraft(at: DeviceAt, mode: PlanMode, index: number, stored: AnyPlan): PlanDraft {
  const lists = Object.fromEntries(listKeys[mode].map((key) => [key, copy(slotsIn(stored, key))]));
  return withSettings(at, { mode, index, stored, lists, wType: stored.wType === 'v' ? 'v' : 'd' });
}

function newDraft(at: DeviceAt, mode: PlanMode): PlanDraft {
  const kept = state.drafts[mode];
  if (kept && !kept.stored && fits(kept, at)) return withSettings(at, { mode, lists: kept.lists, wType: kept.wType });
  const lists = Object.fromEntries(listKeys[mode].map((key) => [key, []]));
  const byVolume = takesVolumes(at) && traitsOf(mode).newType?.(at.device) === 'v';
  return withSettings(at, { mode, lists, wType: byVolume ? 'v' : 'd' });
}

/** A plan that was begun for another device may hold what this one can't do. */
const fits = ({ lists }: PlanDraft, at: DeviceAt): boolean =>
  Object.values(lists)
    .flat()
    .every(({ volExp, S }) =>
      volExp === undefined ? (S !== undefined) === takesSeconds(at.device) : takesVolumes(at),
    );

function withSettings(at: DeviceAt, plan: Pick<PlanDraft, 'mode' | 'index' | 'stored' | 'lists' | 'wType'>): PlanDraft {
  const eco = ecoSettings(at.device, plan.stored);
  const own = traitsOf(plan.mode).own(at, plan.stored);
  return { ...plan, eco, own, entry: lastEntry(at, plan.mode), touched: false, before: settingsOf({ eco, own }) };
}

const settingsOf = ({ eco, own }: Pick<PlanDraft, 'eco' | 'own'>): string => JSON.stringify([eco, own]);

/** What was entered last in such a plan. */
function lastEntry(at: DeviceAt, mode: PlanMode): SlotEntry {
  const { duration, volume, failSafe } = traitsOf(mode).remembered;
  const kept = (key: string) => Number.parseInt(localStorage.getItem(key) ?? '') || 0;
  const time = { minutes: kept(duration) };
  return {
    list: mode === 'T' ? weekDays()[0] : listKeys[mode][0],
    date: mode === 'D' ? today(at) : undefined,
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

/** From now on the slots run out by the clock of this gateway; a plan begun for another one had been marked by that. */
function watchElapsed({ gateway }: DeviceAt): void {
  const slots = draft.value!.lists.slot as typeof calendarDraft.slots;
  const time = gatewayTime(gateway);
  if (!draft.value!.stored) slots.forEach((slot) => (slot.e = false));
  if (time !== undefined) setElapsed(slots, time);
  Object.assign(calendarDraft, { gateway: gateway.macaddr, slots });
}
