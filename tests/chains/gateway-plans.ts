import { isFollowed } from '@/app/garden/interval-plans';
import type { Command } from '@/protocol/commands';
import { planModes } from '@/protocol/device-types';
import type { EndDeviceRecord, WateringSlot } from '@/protocol/records';
import { isInterrupted } from '../../cloud/simulation/watering.ts';
import type { Order } from './garden.ts';

/**
 * The plans that each device's gateway waters by. The server stores whatever is saved, but a gateway learns of a plan only
 * by an activation. A changed plan is another record here.
 */
const gatewayPlans = new Map<EndDeviceRecord, object[]>();

export function startWithPlans(devices: EndDeviceRecord[]): void {
  gatewayPlans.clear();
  for (const device of devices) gatewayPlans.set(device, plansToKeep(device));
}

/** The cloud has carried out a command. */
export function tellGateway(command: Command, order: Order, device: EndDeviceRecord): void {
  const { planIndex = 0, wpVerFlag, prevModeFlag } = order;
  const isActivation = /^(activate(?!Ma|Mu)|adjust)/.test(command);
  const isStop = /^(deact|delete|updateInterval)/.test(command) || !!prevModeFlag;
  // The server itself sees to a plan that comes back from a pause, or after an instant watering.
  if (!isActivation && !isStop && !wpVerFlag) return;
  const known = gatewayPlans.get(device)!;
  const isTold = (plan: object) => {
    const position = device.intervalMode.findIndex((one) => one === plan);
    return !!wpVerFlag || (isActivation && (position < 0 || position === planIndex));
  };
  const plans = plansToKeep(device).filter((plan) => known.includes(plan) || isTold(plan));
  gatewayPlans.set(device, plans);
}

/** Where a gateway waters by another plan than the card shows, and what stands on the card twice. */
export function planFaults(device: EndDeviceRecord): string[] {
  const [shown, kept] = [plansToKeep(device), gatewayPlans.get(device)!].map(textOf);
  const stored = [...device.timerMode, ...device.intervalMode].map((plan) => textOf([plan]));
  const twin = stored.find((text, index) => stored.indexOf(text) !== index);
  const faults = twin ? [`a plan is stored twice: ${device.name}, ${twin}`] : [];
  if (shown !== kept)
    faults.push(`a gateway keeps to another plan than the card shows: ${device.name}, ${kept}; ${shown}`);
  const isDateless = device.currentMode === 'I' && plansToKeep(device).some((plan) => !('Y' in plan && plan.Y));
  if (isDateless) faults.push(`a plan in force has no first day, and never waters: ${device.name}`);
  return faults;
}

/** What a device keeps to by its record, now or after a pause or an instant watering. */
function plansToKeep(device: EndDeviceRecord): object[] {
  const { currentMode, pausedMode = '', prevMode, doBack, timerMode, timerIndex, intervalMode } = device;
  const [previous, ...positions] = doBack && isInterrupted(device) ? prevMode.split(',') : [''];
  const mode = [currentMode, pausedMode, previous].find((one) => planModes.includes(one));
  // An instant watering takes the marks off interval plans.
  const isUnmarked = mode === previous && mode !== pausedMode;
  const isKept = (index: number) => (isUnmarked ? positions.includes(`${index}`) : isFollowed(device, index));
  switch (mode) {
    case 'T':
      return timerMode.slice(timerIndex, timerIndex + 1);
    case 'I':
      return intervalMode.filter((_, index) => isKept(index));
    case 'D':
      return [device.delayMode];
    case 'O':
      return device.oddEvenMode;
    case 'Y':
      return device.monthMode ?? [];
    default:
      return [];
  }
}

/** Names and waterings. */
const textOf = (plans: object[]): string => plans.map(planText).sort().join(' and ') || 'none';

function planText(plan: { name?: string }): string {
  const slots = (Object.values(plan) as unknown[]).flat().filter(isSlot);
  const times = new Set(slots.map(({ H, M, D }) => `${H}:${`${M}`.padStart(2, '0')} for ${D} min`));
  return `"${plan.name ?? ''}" at ${[...times].join(', ')}`;
}

const isSlot = (value: unknown): value is WateringSlot => !!value && typeof value === 'object' && 'H' in value;
