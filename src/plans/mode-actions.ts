import { later } from '@/app/later';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';

/** `plan` is its position among the device's plans of that mode. */
type OnPlan = (device: EndDeviceRecord, plan: number) => void;

/** What a device's page offers for the plans of a mode. */
export interface ModeActions {
  /** The first plan of that mode, and another one. */
  create: (device: EndDeviceRecord) => void;
  createNew: (device: EndDeviceRecord) => void;
  edit: OnPlan;
  remove: OnPlan;
  activate: OnPlan;
  deactivate: OnPlan;
}

const tap = (tell: () => void) => (): void => tell();

export const modeActions: Record<PlanMode, ModeActions> = {
  I: {
    create: tap(later('openCreateIntervalView')),
    createNew: tap(later('openCreateNewIntervalView')),
    edit: tap(later('openEditIntervalView')),
    remove: tap(later('deleteIntervalTimer')),
    activate: tap(later('selectIntervalDate3')),
    deactivate: tap(later('deActivateIntervalModal')),
  },
  T: {
    create: tap(later('addTimer')),
    createNew: tap(later('addTimer')),
    edit: tap(later('showTimer')),
    remove: tap(later('removeTimer')),
    activate: tap(later('activateTimerMode')),
    deactivate: tap(later('deActivateTimerMode')),
  },
  O: {
    create: tap(later('openCreateOddEvenView')),
    createNew: tap(later('openCreateNewOddEvenView')),
    edit: tap(later('openEditOddEvenView')),
    remove: tap(later('deleteOddEvenTimer')),
    activate: tap(later('activateOddEvenMode')),
    deactivate: tap(later('deActivateOddEvenMode')),
  },
  Y: {
    create: tap(later('openCreateMonthView')),
    createNew: tap(later('openCreateNewMonthView')),
    edit: tap(later('openEditMonthView')),
    remove: tap(later('deleteMonthTimer')),
    activate: tap(later('activateMonthMode')),
    deactivate: tap(later('deActivateMonthMode')),
  },
  D: {
    create: tap(later('openCreateCalendarView')),
    createNew: tap(later('openCreateNewCalendarView')),
    edit: tap(later('openEditCalendarView')),
    remove: tap(later('deleteCalendarTimer')),
    activate: tap(later('activateDelayMode')),
    deactivate: tap(later('deActivateDelayMode')),
  },
};
