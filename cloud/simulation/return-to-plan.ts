import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import type { DeviceAt } from '../find.ts';
import { unsharedPlans } from '../home-network/unshared-plans.ts';
import { push } from '../server/phones.ts';

/** An instant watering runs, or waits for its start. */
export const isInstantOn = ({ currentMode, manualMode }: EndDeviceRecord): boolean =>
  currentMode === 'M' && !!manualMode[0]?.action;

/** Whether the device keeps to a plan, or opens with its zone valves; an instant watering interrupts that. */
export const hasMode = ({ currentMode }: EndDeviceRecord): boolean => currentMode !== 'N' && currentMode !== 'M';

/** After an instant watering the device goes back to what that interrupted, unless its gateway has got another plan. */
export function returnToPlan({ owner, gateway, device }: DeviceAt): void {
  const [mode, ...positions] = device.prevMode.split(',');
  if (!device.doBack || unsharedPlans.has(device) || !canReturn(device)) return;
  device.currentMode = mode as typeof device.currentMode;
  device.doBack = false;
  for (const position of positions) {
    const plan = device.intervalMode[Number(position)];
    if (plan) plan.act = true;
  }
  const done = { result: 'Succeed', gMacaddr: gateway.macaddr, tMacaddr: device.macaddr };
  const message = { ...done, tcwpf: device.tcwpf ?? 0 };
  if (mode === 'T') push(owner, 'activateTimerMode-res', { ...message, timerIndex: device.timerIndex });
  if (mode === 'D') push(owner, 'activateDelayMode-res', message);
  if (mode === 'O') push(owner, 'activateOddEvenMode-res', message);
  if (mode === 'I') push(owner, 'activateIntervalMode-res', { ...message, ...firstOfReturned(device) });
  if (mode === 'Y') push(owner, 'activateMonthMode-res', message);
  if (mode === 'Z') push(owner, 'activateMVMode-res', done);
}

/** The plan may have been deleted before its device heard of a stop. */
function canReturn(device: EndDeviceRecord): boolean {
  const [mode, ...positions] = device.prevMode.split(',');
  switch (mode) {
    case 'T':
      return !!device.timerMode[device.timerIndex];
    case 'D':
      return device.delayMode.length > 0;
    case 'O':
      return device.oddEvenMode.length > 0;
    case 'I':
      return positions.some((position) => device.intervalMode[Number(position)]);
    case 'Y':
      return !!device.monthMode?.length;
    default:
      return mode === 'Z';
  }
}

/** All interval plans of `prevMode` are back, but the message names only the first, as if that had been activated. */
export function firstOfReturned({ prevMode, intervalMode }: DeviceAt['device']) {
  const planIndex = Number(prevMode.split(',')[1] ?? 0);
  const { Y, X, Z } = intervalMode[planIndex] ?? {};
  return { planIndex, Y, X, Z };
}
