import { sentence } from '@/app/values/sentence';
import { fillIn } from '@/i18n/fill-in';
import { remember } from '@/phone/memory';
import type { AnyPlan } from '@/plans/rules/slot-lists';
import { rhythm } from '@/plans/stored/plan-view';
import type { PlanMode } from '@/protocol/device-types';
import { preferences } from '@/services/preferences';
import { Lan, words } from '@/services/texts';

/** After so many seconds a device has heard of an instant watering. */
const WAKE_UP = 15;

export const instantText = (starts: boolean): string =>
  starts ? Lan.wateringStart1 + WAKE_UP + Lan.wateringSecond : Lan.wateringOffOk1 + WAKE_UP + Lan.wateringOffOk2;

/** Says that a plan is in force, new or changed. */
export function inForceText(mode: PlanMode, plan: AnyPlan, isEdited = false): string {
  if (mode === 'O') return plan.date ? words.wateringEven : words.wateringOdd;
  const name = { T: plan.name ?? '', D: Lan.cMode, Y: Lan.monthMode, I: Lan.IntMode }[mode];
  const done = fillIn(isEdited ? words.mUpdateda : words.mUpdated, { plan: name });
  if (mode !== 'I') return done;
  return sentence(done, fillIn(words.rhythmFrom, { rhythm: rhythm(plan), date: startDate(plan) }));
}

/** The first time on a phone, the text also says how a plan is stopped. */
export function withFirstHint(text: string): string {
  if (localStorage.getItem('stopWateringPlanTimer')) return text;
  remember('stopWateringPlanTimer', 'true');
  return sentence(text, words.pauseWatering2);
}

function startDate({ Y, X, Z }: AnyPlan): string {
  const orders: Record<string, unknown[]> = { Y: [Y, X, Z], M: [X, Z, Y] };
  return (orders[preferences.DatePattern] ?? [Z, X, Y]).join('-');
}
