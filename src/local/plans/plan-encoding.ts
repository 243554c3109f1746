import { type AnySlot } from '@/plans/rules/slot-lists';
import type { HomeSlot, LocalMode, LocalPlanBodies } from '@/protocol/local';
import { months, weekdays } from '@/protocol/plans';
import type { LocalEco, LocalPlans } from './plan-records';

/** From this firmware on, gateways take slots as text. */
const TEXT_SLOTS_FROM = 30080;

/** Above this firmware, gateways want to know where eco watering begins and ends. */
const ECO_MARKS_ABOVE = 30116;

/** So many pulses of one slot are sent at most. */
const MOST_PULSES = 101;

/** A slot in whole minutes. */
type Piece = Pick<AnySlot, 'Y' | 'X' | 'Z' | 'H' | 'M'> & { D: number };
type WriteSlots = (slots: AnySlot[]) => HomeSlot[];

interface WhichPlan {
  month: number;
  /** Position of a seven-day plan among those of its device. */
  timerIndex?: number;
}

/** A plan as a gateway of this firmware takes it; of a month plan only the present month (1 to 12) travels. */
export function encodePlan<Mode extends LocalMode>(
  mode: Mode,
  plan: LocalPlans[Mode],
  { firmware, ...which }: { firmware: number } & WhichPlan,
): LocalPlanBodies[Mode] {
  // Gateways that know month plans take text, also when their firmware is not told.
  const version = mode === 'Y' ? Math.max(firmware, TEXT_SLOTS_FROM) : firmware;
  return bodies[mode](
    plan,
    (slots) => slots.flatMap((slot) => slotItems({ ...slot, D: slot.D ?? 0 }, plan, version)),
    which,
  );
}

/** Eco watering with whole pulses and pauses of at least a minute each. */
export const withSoundPulses = <Plan extends LocalEco>(plan: Plan): Plan =>
  plan.eco ? { ...plan, ecoOn: atLeastOne(plan.ecoOn), ecoOff: atLeastOne(plan.ecoOff) } : plan;

const atLeastOne = (minutes?: number): number => Math.max(1, Math.trunc(Number(minutes)) || 1);

/** Gateways expect the fields in this order. */
const bodies: {
  [Mode in LocalMode]: (plan: LocalPlans[Mode], write: WriteSlots, which: WhichPlan) => LocalPlanBodies[Mode];
} = {
  D: ({ slot }, write) => ({ delayMode: write(slot) }),
  T: (plan, write, { timerIndex = 0 }) => ({ timerIndex, timer: weekdays.map((day) => write(plan[day])) }),
  O: ({ date, slot }, write) => ({ oddEvenMode: slot.length ? { date, slot: write(slot) } : { date } }),
  I: ({ interval, Y = 0, X = 0, Z = 0, slot }, write) => ({ intervalMode: { interval, Y, X, Z, slot: write(slot) } }),
  Y: (plan, write, { month }) => ({ monthMode: { month, slot: write(plan[months[month - 1]]) } }),
  M: ({ action, duration, Y = 0, X = 0, Z = 0, H = 0, M = 0, eco }, write) => ({
    manualMode: {
      action,
      duration,
      Y,
      X,
      Z,
      H,
      M,
      ...(action && eco ? { slots: write([{ H, M, D: duration }]) } : { eco }),
    },
  }),
};

/** Gateways know only plain slots: each pulse of eco watering is sent as one. */
function slotItems(slot: Piece, plan: LocalEco, firmware: number): HomeSlot[] {
  const { eco, ecoOn, ecoOff } = withSoundPulses(plan);
  const pieces = eco ? pulses(slot, ecoOn!, ecoOff!) : [slot];
  const items = pieces.map(numbersOf);
  if (firmware < TEXT_SLOTS_FROM) return items;
  if (eco && items.length && firmware > ECO_MARKS_ABOVE) {
    items[0].push(1, slot.D, ecoOn!, ecoOff!);
    items.at(-1)!.push(2);
  }
  return items.map((numbers) => numbers.join());
}

/** The pulses of a slot, which together water for as long as it does. Hours after midnight count on from 24. */
function pulses(slot: Piece, on: number, off: number): Piece[] {
  const count = Math.min(Math.ceil(slot.D / on), MOST_PULSES);
  return Array.from({ length: count }, (_, index) => {
    const start = slot.H * 60 + slot.M + index * (on + off);
    return { ...slot, H: Math.floor(start / 60), M: start % 60, D: Math.min(on, slot.D - index * on) };
  });
}

const numbersOf = ({ Y, X, Z, H, M, D }: Piece): number[] => [
  ...(Y === undefined ? [] : [Y - 2000, X!, Z!]),
  ...[H, M, D],
];
