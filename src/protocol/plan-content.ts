import { months, weekdays, type CalendarSlot, type PlanSettings } from './plans.ts';

/** A plan of any mode; its slots stand under weekdays, months or "slot". */
type Plan = Partial<PlanSettings> & { name?: string; interval?: number; date?: boolean };

/** What the editor sets of a plan. The server adds and renews fields of its own, and an activation changes others. */
export function contentOf(plan: Plan) {
  const { name, interval, date, wType, eco, ecoOn, ecoOnS, ecoOff, ecoOffS } = plan;
  const lists = plan as Record<string, Partial<CalendarSlot>[] | undefined>;
  return {
    name: name || undefined,
    interval,
    date,
    pulses: eco && wType !== 'v' ? [ecoOn, ecoOnS, ecoOff, ecoOffS].map(amount) : [],
    slots: [...weekdays, ...months, 'slot'].map((key) => slotContents(lists[key] ?? [])),
  };
}

/** The times and amounts of slots, without the mark of those that have elapsed. */
export const slotContents = (slots: Partial<CalendarSlot>[]) =>
  slots.map(({ Y, X, Z, H, M, D, S, volExp, fsDur }) => [
    ...[Y, X, Z, H, M],
    ...(volExp ? [0, 0, volExp, fsDur] : [D, S, 0, 0]).map(amount),
  ]);

/** Records may leave an amount out, or hold it below 0. */
const amount = (value: number | undefined): number => Math.max(0, value ?? 0);
