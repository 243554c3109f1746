import { gatewayFirmware } from '@/app/garden/capabilities';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { markedPlans } from '@/app/garden/interval-plans';
import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { changeByPosition } from '@/app/link/link';
import { onceKnown, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { closeForm } from '@/app/screen/forms';
import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { planModesAhead } from '@/devices/live/work-ahead';
import { refusesTogetherInHeat } from '@/plans/checks/interval-refusals';
import { refusesInCold, refusesInHeat, refusesTooShortForMaster } from '@/plans/checks/soundness';
import { findPlan, planHandle, type PlanHandle } from '@/plans/stored/plan-handle';
import { plansAhead, positionsAhead } from '@/plans/stored/standing';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { gVerLowTempSkip, gVerLowTempSkip2, gVerLowTempSkip3, gVerTempRainSkip } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord, TemperatureSkip } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { storedRules, typedRules, type Rule, type TemperatureSettings, type TypedRules } from './temperature-rules';

/** Whose rules a form holds: a device's, or those of one of its interval plans. */
export interface RuleOwner {
  /** The device's ID. */
  device: string;
  plan?: PlanHandle;
}

export interface TemperatureRulesProps extends RuleOwner {
  close: () => void;
}

const FORM = 'temperature-rules';

/** Lets the user set what the temperature does to a device's waterings. */
export const editTemperatureRules = ({ macaddr }: EndDeviceRecord): void =>
  void openPopUp(FORM, { device: macaddr }, macaddr);

/** Lets the user set what the temperature does to one of several interval plans. */
export const editPlanRules = (device: EndDeviceRecord, index: number): void =>
  void openPopUp(FORM, { device: device.macaddr, plan: planHandle(device, 'I', index) }, device.macaddr);

/** The settings in force, and the present position of the plan; undefined if the device or the plan is gone. */
export function rulesOf({
  device,
  plan,
}: RuleOwner): { at: DeviceAt; settings: Partial<TemperatureSettings>; index?: number } | undefined {
  const at = findDevice(device);
  if (!at || !plan) return at && { at, settings: at.device };
  const index = findPlan(plan)?.index;
  return index === undefined ? undefined : { at, settings: at.device.intervalMode[index], index };
}

/**
 * The rules that a gateway's firmware knows, in the order of the form. Only devices have the two that make waterings
 * longer or shorter, not plans.
 */
export function knownRules({ gVer }: GatewayRecord, ofPlan = false): Rule[] {
  const version = gatewayFirmware(gVer);
  const needed: [Rule, number][] = [
    ['tch', ofPlan ? Infinity : 0],
    ['thisM', gVerTempRainSkip],
    ['tcl', ofPlan ? Infinity : 0],
    ['tls', gVerLowTempSkip],
    ['tlsM', gVerLowTempSkip2],
  ];
  return needed.filter(([, least]) => version >= least).map(([rule]) => rule);
}

/**
 * Whether the device's rules count for several active interval plans, beside the rules that each plan may have of its
 * own.
 */
export function areForAllPlans({ gateway, device }: DeviceAt): boolean {
  const hasSeveral = device.currentMode === 'I' && markedPlans(device).length > 1;
  return hasSeveral && gatewayFirmware(gateway.gVer) >= gVerLowTempSkip3;
}

/** Sends all rules if the user has changed any. True closes the form: no answer has to be awaited. */
export function saveRules(owner: RuleOwner, typed: TypedRules): boolean {
  const found = rulesOf(owner);
  if (!found) {
    tellGone(owner);
    return true;
  }
  if (refused(phoneOffline)) return false;
  const { at, settings } = found;
  const rules = storedRules(typed, settings);
  if (JSON.stringify(rules) === JSON.stringify(storedRules(typedRules(settings), settings))) return true;

  if (refused(() => !owner.plan && refusesScaling(at, rules), ownerNotFollowed)) return false;
  if (owner.plan) {
    void onceKnown(owner.device, (place) => sendPlanRules(owner, rules, place));
  } else {
    const updateWpVer = changesScaling(at.device, rules);
    sendSocketCmd(
      'editTempTH',
      { ...addressOf(at), ...rules, updateWpVer, ...userFields() },
      waitOptions(at, { periods: 2 }),
    );
  }
  return false;
}

function sendPlanRules(owner: RuleOwner, rules: TemperatureSkip, place: Placing): void {
  const { at, index } = rulesOf(owner) ?? {};
  if (!at || index === undefined) {
    closeForm(FORM, owner.device);
    return tellGone(owner);
  }
  const order = { ...addressOf(at), planIndex: place(index), ...skipRules(rules), updateWpVer: false as const };
  sendSocketCmd('editTempTH2', { ...order, ...userFields() }, waitOptions(at, { periods: 2 }));
}

const tellGone = ({ device }: RuleOwner): void =>
  void errorPopUp(Lan.note, findDevice(device) ? words.planGone : words.deviceGone);

export function onEditTempTHRes(reply: ServerEvents['editTempTH-res'], sent?: Sent<'editTempTH'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, tch, tchth, tchp, tcl, tclth, tclp } = reply;
  keepRules(deviceOf(gMacaddr, tMacaddr), { tch, tchth, tchp, tcl, tclth, tclp, ...skipRules(reply) });
  if (sent) closeForm(FORM, sent.about);
}

export function onEditTempTH2Res(reply: ServerEvents['editTempTH2-res'], sent?: Sent<'editTempTH2'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, planIndex } = reply;
  changeByPosition(sent, () => keepRules(deviceOf(gMacaddr, tMacaddr)?.intervalMode[planIndex], skipRules(reply)));
  if (sent) closeForm(FORM, sent.about);
}

/** The temperature now scales the plan in force, or no longer does. */
export function onUpdateWpFlag({ gMacaddr, tMacaddr, tcwpf }: ServerEvents['updateWpFlag']): void {
  const device = deviceOf(gMacaddr, tMacaddr);
  if (device) device.tcwpf = tcwpf;
}

/** What a message leaves out stays as it was. */
function keepRules(owner: object | undefined, rules: Partial<TemperatureSettings>): void {
  change(owner, Object.fromEntries(Object.entries(rules).filter(([, value]) => value != null)));
}

const skipRules = ({ tls, tlsth, tlsM, tlsthM, thisM, thisthM }: TemperatureSkip): TemperatureSkip => ({
  tls,
  tlsth,
  tlsM,
  tlsthM,
  thisM,
  thisthM,
});

/** Whether the rule that now makes the waterings of the running plan longer or shorter gets another percentage. */
const changesScaling = (device: EndDeviceRecord, { tch, tchp, tcl, tclp }: TemperatureSettings): boolean =>
  (device.tcwpf === 1 && device.tch === tch && device.tchp !== tchp) ||
  (device.tcwpf === 2 && device.tcl === tcl && device.tclp !== tclp);

/** Whether longer or shorter waterings would break a plan that is in force or comes back; tells the user why. */
function refusesScaling(at: DeviceAt, { tch, tchp = 0, tcl, tclp = 0 }: TemperatureSettings): boolean {
  const { device } = at;
  const plans = plansAhead(device);
  const isInterval = planModesAhead(device).includes('I');
  const together = isInterval ? positionsAhead(device, 'I').map((position) => device.intervalMode[position]) : [];
  return (
    (tch && plans.some((plan) => refusesInHeat(at, plan, tchp))) ||
    (tch && refusesTogetherInHeat(at, together, tchp)) ||
    (tcl && plans.some((plan) => refusesInCold(at, plan, tclp, plan.name) || refusesTooShortForMaster(at, plan, tclp)))
  );
}
