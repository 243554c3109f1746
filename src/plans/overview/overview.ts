import { computed } from 'vue';
import { shownGateway } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { openPanel } from '@/app/screen/panels';
import { closePopUps, errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { dayAndMonth } from '@/app/values/dates';
import { buttonNames } from '@/devices/list/button-names';
import { change } from '@/protocol/change';
import { weekdays } from '@/protocol/plans';
import { gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { DAY, partsOf, plus, startOfDay, type WallTime } from '@/services/wall-time';
import { plannedPieces, type PlanPiece } from './overview-days';

/** A device in the overview of all plans. */
interface PlannedDevice {
  id: string;
  name: string;
  /** The name on its button. */
  label: string;
  /** The position among all devices of the overview, which decides on the colour. */
  position: number;
  hide: boolean;
  /** The waterings of each day. */
  days: PlanPiece[][];
}

/** `device` is shown alone; if it is undefined, all are shown. */
const state = mainState(() => ({ ofAll: false, device: undefined as string | undefined }));

export const overviewDevice = computed(() => state.device);

const today = computed(() => {
  const time = gatewayTime(shownGateway.value);
  return time === undefined ? undefined : startOfDay(time);
});

/** Today and the 30 days after it, by the clock of the shown gateway. */
export const overviewDays = computed<WallTime[]>(() =>
  today.value === undefined ? [] : Array.from({ length: 31 }, (_, index) => plus(today.value!, index * DAY)),
);

export const plannedDevices = computed<PlannedDevice[]>(() => {
  const included = state.ofAll ? gateways.value : [shownGateway.value!];
  const devices = included.flatMap(({ pendravel = [] }) => {
    const labels = buttonNames(pendravel);
    return pendravel.map((device, index) => ({ device, label: labels[index] }));
  });
  return devices.map(({ device, label }, position) => ({
    id: device.macaddr,
    name: device.name,
    label,
    position,
    hide: !!device.hide,
    days: plannedPieces(device, overviewDays.value),
  }));
});

/** The devices whose waterings are in view. */
export const devicesInView = computed(() =>
  plannedDevices.value.filter(({ id }) => !state.device || id === state.device),
);

/** Opens the overview for the shown gateway, or for all. */
export function openOverview(reach: 'one' | 'all'): void {
  if (today.value === undefined) return void errorPopUp(Lan.note, words.clockUnknown);
  change(state, { ofAll: reach === 'all', device: undefined });
  closePopUps('more-menu');
  openPanel('overview');
}

/** Shows one device alone, or all. */
export const chooseOverviewDevice = (id?: string): void => void (state.device = id);

export interface OneDayPlanProps {
  title: string;
  waterings: DayWatering[];
  close: () => void;
}

/** Lists the waterings of a day, of the devices in view. */
export function openOneDayPlan(index: number): void {
  const day = overviewDays.value[index];
  const date = dateLabel(day);
  const waterings = wateringsOn(index);
  if (!waterings.length) return void okPopUp(Lan.note, Lan.nop1 + date + Lan.nop2);
  openPopUp('one-day-plan', { title: `${Lan.wp} - ${date} ${Lan[fullDays[partsOf(day).weekday]]}`, waterings });
}

export interface DayWatering extends PlanPiece {
  device: PlannedDevice;
}

/** Sorted by start. Waterings that start together stay in the order of the devices. */
const wateringsOn = (index: number): DayWatering[] =>
  devicesInView.value
    .flatMap((device) => device.days[index].map((piece) => ({ ...piece, device })))
    .sort((a, b) => a.start - b.start);

/** "12-26", or "26-12" where the day comes first. */
export const dateLabel = (day: WallTime): string => dayAndMonth(partsOf(day)).replace('/', '-');

/** "F" for a Friday. */
export const weekdayLabel = (day: WallTime): string => Lan[weekdays[(partsOf(day).weekday + 6) % 7]];

const fullDays = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;
