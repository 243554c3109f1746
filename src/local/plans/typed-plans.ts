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

// A gateway knows no names, and gets each pulse of eco watering as a watering of its own. The server hears of a plan from
// there, and tells of it in the same way: here it is shown as it was typed.

const state = mainState(() => ({
  /** By device: its last plan from here, until the server has heard of that, and the server's words for the one before. */
  sent: new Map<string, { fields: LocalPlanFields; before: string }>(),
  /** By device and the server's words for a plan: what was typed. */
  typed: new Map<string, Map<string, AnyPlan>>(),
}));

/** A gateway has taken a plan; its device still shows the one before. */
export function noteTypedPlan(device: EndDeviceRecord, fields: LocalPlanFields): void {
  if (isPlanMode(fields.currentMode)) state.sent.set(device.macaddr, { fields, before: wordsFor(planInForce(device)) });
}

/** The last plan that a device has got from here, until the server has surely heard of it. */
export const sentPlan = (macaddr: string): LocalPlanFields | undefined => toRaw(state.sent.get(macaddr)?.fields);

/** Some of what a device's record says of its plans need not be in the server's words. */
export const hasTypedPlans = (macaddr = ''): boolean => state.typed.has(macaddr);

/** Another phone has changed the plans that the server stores for a device: new words are from there. */
export const forgetSentPlan = (macaddr = ''): void => void state.sent.delete(macaddr);

/** Amends devices that come from the server. */
export function showAsTyped(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    learnWords(gateway, device);
    const typed = state.typed.get(device.macaddr);
    if (!typed) continue;
    const told = new Set<string>();
    amendPlans(device, (plan) => {
      const words = wordsFor(plan);
      told.add(words);
      return plainCopy(typed.get(words));
    });
    // Words that the server has given up may come again from another phone.
    for (const words of typed.keys()) if (!told.has(words)) typed.delete(words);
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

/** The server may still tell of an old plan that waters alike: only with other words it has surely heard of the new one. */
function learnWords(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const sent = state.sent.get(device.macaddr);
  const told = planInForce(device);
  if (!sent || !told || !keepsTo(device, sent.fields, gateway)) return;
  const words = wordsFor(told);
  const typed = state.typed.get(device.macaddr) ?? new Map<string, AnyPlan>();
  state.typed.set(device.macaddr, typed.set(words, lostFields(device, sent.fields, told)));
  if (words !== sent.before) state.sent.delete(device.macaddr);
}

/** What the gateway didn't pass on. Of a month plan it has got only the present month. */
function lostFields(device: EndDeviceRecord, fields: LocalPlanFields, told: AnyPlan): AnyPlan {
  const typed = planInForce({ ...device, ...fields })!;
  const { name, eco, ecoOn, ecoOff } = typed;
  const keys = listKeys[device.currentMode as PlanMode].filter((key) => slotsIn(told, key).length);
  const lists = Object.fromEntries(keys.map((key) => [key, slotsIn(typed, key)]));
  return { ...(name && { name }), eco, ecoOn, ecoOff, ...lists };
}

const planInForce = (device: EndDeviceRecord): AnyPlan | undefined =>
  isPlanMode(device.currentMode) ? chosenPlans(device, device.currentMode)[0] : undefined;

const wordsFor = (plan: AnyPlan = {}): string => JSON.stringify(contentOf(plan));
