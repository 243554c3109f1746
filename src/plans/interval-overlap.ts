import { openPopUp } from '@/app/pop-ups';
import type { IntervalPlanRecord, WateringSlot } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { mostPulses } from './limits';
import type { DeviceAt } from './place';
import { planColumns, planRows } from './plan-view';
import { refuseTemperature } from './refuse';
import { checkIntervalPlanOverlap, waterTogether } from './rules/interval-overlap';
import { slotCount } from './rules/plan-check';
import { planLists } from './rules/slot-lists';
import { scaled } from './rules/temperature';

/** Whether interval plans no longer go together on hot days, when each watering is longer by a share; tells the user why. */
export function collideInHeat({ gateway, device }: DeviceAt, plans: IntervalPlanRecord[], share: number): boolean {
  const factor = 1 + share;
  const most = mostPulses(gateway, device, 'I');
  const slots = plans.reduce((count, plan) => count + slotCount(scaled(planLists('I', plan), factor)), 0);
  if (refuseTemperature(slots > most ? ['tooManySlots', most] : undefined)) return true;
  return plans.some((plan, index) =>
    plans.slice(index + 1).some((other) => {
      const hit = waterTogether(plan, other) && checkIntervalPlanOverlap(plan, other, factor);
      if (!hit) return false;
      const mayEndSooner = [plan, other].some(({ wType }) => wType === 'v');
      const text = Lan.TCW + (mayEndSooner ? Lan.planOverlap5 : Lan.planOverlap4);
      showIntervalPlanOverlap(plan.slot[hit[0]], other.slot[hit[1]], text);
      return true;
    }),
  );
}

/** Shows the slots of two plans that meet. */
export function showIntervalPlanOverlap(slot: WateringSlot, otherSlot: WateringSlot, text: string): void {
  const table = (title: string, one: WateringSlot) => ({
    title,
    columns: planColumns('I', one.volExp !== undefined),
    rows: planRows('I', { slot: [one] } as object),
  });
  const slots = [table(Lan.intervalPlanErr1, slot), table(Lan.intervalPlanErr2, otherSlot)];
  openPopUp('overlapped-interval-slots', { text, slots });
}
