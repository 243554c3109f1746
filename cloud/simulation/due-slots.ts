import { months, weekdays } from '../../src/protocol/plans.ts';
import type { EcoFields, EndDeviceRecord, IntervalPlanRecord, WateringSlot } from '../../src/protocol/records.ts';

const DAY = 86_400_000;

export interface DueSlot {
  slot: WateringSlot;
  eco: Partial<EcoFields>;
}

/** The slots of the plans in force that start in this minute; the UTC fields of `now` are the gateway's wall clock. */
export function dueSlots(device: EndDeviceRecord, now: Date): DueSlot[] {
  return slotsOf(device, now).filter(({ slot }) => slot.H === now.getUTCHours() && slot.M === now.getUTCMinutes());
}

/** The slots of this day. */
function slotsOf(device: EndDeviceRecord, now: Date): DueSlot[] {
  const of = (slots: WateringSlot[] = [], eco: Partial<EcoFields> = {}) => slots.map((slot) => ({ slot, eco }));
  switch (device.currentMode) {
    case 'T': {
      const plan = device.timerMode[device.timerIndex];
      return of(plan?.[weekdays[(now.getUTCDay() + 6) % 7]], plan);
    }
    case 'D': {
      const { dEco: eco, dEcoOn: ecoOn, dEcoOff: ecoOff, dEcoOnS: ecoOnS, dEcoOffS: ecoOffS } = device;
      const today = device.delayMode.filter(({ Y, X, Z }) => Date.UTC(Y, X - 1, Z) === dayOf(now));
      return of(today, { eco, ecoOn, ecoOff, ecoOnS, ecoOffS });
    }
    case 'O': {
      const plan = device.oddEvenMode[0];
      return plan?.date === (now.getUTCDate() % 2 === 0) ? of(plan.slot, plan) : [];
    }
    case 'I':
      return device.intervalMode.filter((plan) => isWateringDay(plan, now)).flatMap((plan) => of(plan.slot, plan));
    case 'Y': {
      const plan = device.monthMode?.[0];
      return of(plan?.[months[now.getUTCMonth()]], plan);
    }
    default:
      return [];
  }
}

function isWateringDay({ act, interval, Y, X, Z }: IntervalPlanRecord, now: Date): boolean {
  if (!act || !Y || !X || !Z) return false;
  const days = (dayOf(now) - Date.UTC(Y, X - 1, Z)) / DAY;
  return days >= 0 && days % interval === 0;
}

const dayOf = (now: Date): number => Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate());
