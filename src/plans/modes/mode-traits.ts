import type { DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import type { PickedTime } from '@/app/input/time-picker';
import type { SendOptions, Sent } from '@/app/link/commands';
import type { ListedDevice } from '@/app/link/once-known';
import type { Panel } from '@/app/screen/panels';
import type { StartOccasion } from '@/plans/editor/interval-start';
import type { TypedTime } from '@/plans/rules/durations';
import type { AnyPlan, OwnFields } from '@/plans/rules/slot-lists';
import type { Command } from '@/protocol/commands';
import type { EndDeviceRecord, WateringType } from '@/protocol/records';

/** What sets the plans of one mode apart. All else, from the first slot to the last answer, is common to all. */
export interface ModeTraits {
  /** The page of the mode's editor. */
  panel: Panel;
  /** The keys under which the phone keeps the amounts that were last entered. */
  memoryKeys: { duration: string; volume: string; failSafe: string };
  /** What a plan has beside slots, amounts and eco settings; `stored` is the plan that is edited. */
  ownFields: (at: DeviceAt, stored?: AnyPlan) => OwnFields;
  /** Whether a new plan waters by time or by volume. By time if undefined, or if the device can't measure volumes. */
  newType?: (device: EndDeviceRecord) => WateringType | undefined;
  /** Tells the user why no such slot can stand in the plan, and answers true. */
  refusesSlot?: (at: DeviceAt, entry: SlotEntry) => boolean;

  /** What clearing the draft resets beside its slots. */
  clearedFields?: () => OwnFields;
  /** Where several plans are in force: tells the user why a sound one can't be saved beside them, and answers true. */
  refusesSave?: (at: DeviceAt, plan: AnyPlan, index?: number) => boolean;
  /**
   * Where several plans are in force: tells the user why one can't be activated beside them, and answers true, or
   * 'overlap' if it would water at the same time as another one.
   */
  refusesStart?: (at: DeviceAt, index: number, start?: PickedDate) => boolean | 'overlap';
  /** Asks from which day on a saved plan is to be in force; undefined if it is not to be activated. */
  askForFirstDay?: (at: DeviceAt, plan: AnyPlan, occasion: StartOccasion) => Promise<PickedDate | undefined>;

  // The commands. Most checks are made before.
  save: (order: SaveOrder) => Sent;
  activate: (at: ListedDevice, index: number, start?: PickedDate, options?: SendOptions<Command>) => Sent;
  /** Undefined if the app refused and told why; so is the result of `remove`. */
  deactivate: (at: ListedDevice, index: number) => Sent | undefined;
  /** Deletes the plan. */
  remove: (at: ListedDevice, index: number) => Sent | undefined;
}

/** What the user sets for one slot. */
export interface SlotEntry {
  /** The key of its list: a weekday, a month, or "slot" where a plan has only one list. */
  list: string;
  /** Only for a calendar plan. */
  date?: PickedDate;
  start: PickedTime;
  time: TypedTime;
  volExp: number | null;
  fsDur: number | null;
}

export interface SaveOrder {
  at: ListedDevice;
  /** The whole plan, its slots under the `listKeys` of the mode. */
  plan: AnyPlan;
  /** The position of the stored plan that it replaces; undefined for a new one. */
  index?: number;
  wpVerFlag: 0 | 1 | 2;
}
