import { extractGVer } from '@/app/capabilities';
import { ask as askUser, errorPopUp, okPopUp } from '@/app/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import type { LanPlan, LocalMode } from '@/protocol/local';
import { Lan, words } from '@/services/authentication';
import { preferences } from '@/services/preferences';
import { partsOf } from '@/services/wall-time';
import { keepDirectPlan } from './direct-plans';
import { localDevice, localGateway, localTime } from './gateway';
import { ask } from './link';
import { encodePlan, withSoundPulses } from './plan-encoding';
import { noPlans, planFields, type LocalPlanFields, type LocalPlans } from './plan-records';

/**
 * Makes a plan the only one of a device, or waters at once (mode "M"). True when the gateway has taken it and the user
 * has read so: the page then goes back to its list.
 */
export async function sendPlan<Mode extends LocalMode>(
  device: string,
  mode: Mode,
  draft: LocalPlans[Mode],
  { isEdited = false, timerIndex = 0 } = {},
): Promise<boolean> {
  const { macaddr: gMacAddr, gVer } = localGateway.value!;
  const plan = withSoundPulses(copyOf(draft));
  if ('name' in plan) plan.name = plan.name?.trim();
  // The next new plan starts with the same days.
  if ('date' in plan) localStorage.setItem('OEDate', plan.date ? 'even' : 'odd');

  const body = encodePlan(mode, plan, { firmware: extractGVer(gVer), month: partsOf(localTime()).X, timerIndex });
  const sch: LanPlan = { mode, macaddr: device, ...body };
  const answer = await ask(gMacAddr, { sch, head: 'setPnWkMode', gMacAddr });
  if (!answer || isRefused(answer)) return false;
  keep(device, planFields(mode, plan));
  await okPopUp(Lan.successTile, successTexts[mode](plan, isEdited ? words.mUpdateda : words.mUpdated)).closed;
  return true;
}

/** Deletes a device's month plan, if the user really wants to; true when the gateway has done it. */
export async function deleteMonthTimer(device: string): Promise<boolean> {
  const gMacaddr = localGateway.value!.macaddr;
  if (!(await askUser(Lan.note, Lan.deletePlan))) return false;
  const answer = await ask(gMacaddr, { head: 'delPnWkMode', gMacaddr, tMacaddr: device });
  if (!answer || isRefused(answer)) return false;
  keep(device, noPlans());
  return true;
}

/** A device list may have replaced the record while the gateway was asked. */
function keep(macaddr: string, plan: LocalPlanFields): void {
  const device = localDevice(macaddr);
  if (device) keepDirectPlan(device, plan);
}

function isRefused({ result }: { result: string }): boolean {
  if (result !== 'Succeed') errorPopUp(Lan.errorTitle, Lan.ofailtry);
  return result !== 'Succeed';
}

/** An editor may change its draft while the plan is on its way. */
const copyOf = <Plan>(plan: Plan): Plan => JSON.parse(JSON.stringify(plan)) as Plan;

/** What the gateway's devices take to hear of an instant watering, in seconds. */
const WAKE_UP = 15;

/** `done` says of a `{plan}` that it is in force, new or changed. */
const successTexts: { [Mode in LocalMode]: (plan: LocalPlans[Mode], done: string) => string } = {
  T: ({ name }, done) => fillIn(done, { plan: name }),
  D: (_, done) => fillIn(done, { plan: Lan.cMode }),
  Y: (_, done) => fillIn(done, { plan: Lan.monthMode }),
  O: ({ date }) => (date ? words.wateringEven : words.wateringOdd),
  I: (plan, done) => {
    const rhythm = Lan[`i${plan.interval - 1}` as 'i0'];
    // Japanese has no words between the two.
    const start = Lan.imr0 + startDate(plan) + (Lan.imr1 || ' ');
    return fillIn(done, { plan: Lan.IntMode }) + start + rhythm + Lan.imr2;
  },
  M: ({ action }) =>
    action ? Lan.wateringStart1 + WAKE_UP + Lan.wateringSecond : Lan.wateringOffOk1 + WAKE_UP + Lan.wateringOffOk2,
};

function startDate({ Y, X, Z }: LocalPlans['I']): string {
  const orders: Record<string, unknown[]> = { Y: [Y, X, Z], M: [X, Z, Y] };
  return (orders[preferences.DatePattern] ?? [Z, X, Y]).join('-');
}
