import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/nexora';

interface Deletion {
  result: string;
  gMacaddr: string;
  tMacaddr: string;
  /** The plan is gone; else it was only switched off. */
  deleteFlag?: boolean;
  /** An instant watering would have returned to the plan. */
  prevModeFlag?: boolean;
}

/** The list in which a device keeps the plans of a mode. */
type PlanList = 'delayMode' | 'timerMode' | 'oddEvenMode' | 'monthMode';

/** Another phone deleted a plan or switched it off: the device follows it no longer. */
export function resetCurrentMode(deletion: Deletion, letter: PlanMode, field: PlanList): void {
  const device = deviceOf(deletion.gMacaddr, deletion.tMacaddr);
  if (deletion.result !== 'Succeed' || !device) return;
  if (deletion.deleteFlag) {
    device[field] = [];
    if (device.pausedMode) Object.assign(device, { pausedMode: '', mqId: '' }, withoutPlan);
  }
  if (deletion.prevModeFlag) Object.assign(device, { prevMode: 'N' }, unscaled);
  if (device.currentMode === letter) Object.assign(device, withoutPlan);
}

const unscaled = { tch: false, tcl: false, tcwpf: 0 } satisfies Partial<EndDeviceRecord>;
const withoutPlan = { currentMode: 'N', ecoW: 0, ...unscaled } satisfies Partial<EndDeviceRecord>;
