import { toRaw } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { plainCopy } from '@/app/values/plain-copy';
import { isPlanMode } from '@/devices/list/work-mode';
import { chosenPlans, listKeys, planAt, slotsIn, type AnyPlan } from '@/plans/rules/slot-lists';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import { contentOf } from '@/protocol/plan-content';
import type { CalendarSlot, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { keepsTo } from './direct-plans';
import type { LocalPlanFields } from './plan-records';

// A gateway gets a plan without its name, and each pulse of eco watering as a slot of its own. The server learns the
// plan from the gateway, and tells it in that form. Here the plan gets back the form in which the user typed it.

const state = mainState(() => ({
  /** For each device, until the server knows it: the last plan sent from this page, and the form of the plan before. */
  sent: new Map<string, { fields: LocalPlanFields; before: string }>(),
  /** For each device: the plans as they were typed, by the form in which the server tells them. */
  typed: new Map<string, Map<string, AnyPlan>>(),
}));

/** Notes a plan that a gateway has taken. To be called while the device's record still shows the plan before. */
export function noteTypedPlan(device: EndDeviceRecord, fields: LocalPlanFields): void {
  if (isPlanMode(fields.currentMode))
    state.sent.set(device.macaddr, { fields, before: serverFormOf(planInForce(device)) });
}

/** The last plan that a device has got from this page, until the server is sure to know it. */
export const lastSentPlan = (macaddr: string): LocalPlanFields | undefined => toRaw(state.sent.get(macaddr)?.fields);

/** Whether a device's record may show plans in another form than the server has them. */
export const hasTypedPlans = (macaddr = ''): boolean => state.typed.has(macaddr);

/**
 * Forgets the plan that this page has sent. If the server tells a new plan after this, another phone has changed it.
 */
export const forgetSentPlan = (macaddr = ''): void => void state.sent.delete(macaddr);

/** Gives the plans in records from the server the form in which they were typed. */
export function showAsTyped(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    learnServerForm(gateway, device);
    const typed = state.typed.get(device.macaddr);
    if (!typed) continue;
    const told = new Set<string>();
    amendPlans(device, (plan) => {
      const serverForm = serverFormOf(plan);
      told.add(serverForm);
      return plainCopy(typed.get(serverForm));
    });
    // A form that the server no longer tells may come back later as another phone's plan.
    for (const form of typed.keys()) if (!told.has(form)) typed.delete(form);
  }
}

function amendPlans(device: EndDeviceRecord, typedFor: (plan?: AnyPlan) => AnyPlan | undefined): void {
  const { timerMode, intervalMode, oddEvenMode, monthMode } = device;
  const plans = [timerMode, intervalMode, oddEvenMode, monthMode].flatMap((list): AnyPlan[] => list ?? []);
  for (const plan of plans) change(plan, typedFor(plan));
  const calendar = typedFor(planAt(device, 'D', 0));
  if (!calendar) return;
  const { eco: dEco, ecoOn: dEcoOn, ecoOff: dEcoOff } = calendar;
  change(device, { delayMode: slotsIn(calendar, 'slot') as CalendarSlot[], dEco, dEcoOn, dEcoOff });
}

/**
 * Links the plan as the server tells it with the plan as it was typed. If the server tells the same as before, that may
 * still be the old plan, so `sent` is kept.
 */
function learnServerForm(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const sent = state.sent.get(device.macaddr);
  const told = planInForce(device);
  if (!sent || !told || !keepsTo(device, sent.fields, gateway)) return;
  const serverForm = serverFormOf(told);
  const typed = state.typed.get(device.macaddr) ?? new Map<string, AnyPlan>();
  state.typed.set(device.macaddr, typed.set(serverForm, lostFields(device, sent.fields, told)));
  if (serverForm !== sent.before) state.sent.delete(device.macaddr);
}

/** What was typed and didn't get through to the server. Of a month plan the gateway has got only the present month. */
function lostFields(device: EndDeviceRecord, fields: LocalPlanFields, told: AnyPlan): AnyPlan {
  const typed = planInForce({ ...device, ...fields })!;
  const { name, eco, ecoOn, ecoOff } = typed;
  const keys = listKeys[device.currentMode as PlanMode].filter((key) => slotsIn(told, key).length);
  const lists = Object.fromEntries(keys.map((key) => [key, slotsIn(typed, key)]));
  return { ...(name && { name }), eco, ecoOn, ecoOff, ...lists };
}

const planInForce = (device: EndDeviceRecord): AnyPlan | undefined =>
  isPlanMode(device.currentMode) ? chosenPlans(device, device.currentMode)[0] : undefined;

const serverFormOf = (plan: AnyPlan = {}): string => JSON.stringify(contentOf(plan));
