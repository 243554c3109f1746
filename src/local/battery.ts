import { joinText, notice } from '@/app/pop-ups';
import { multiOutlet } from '@/protocol/device-types';
import { Lan } from '@/services/authentication';
import { limits } from './limits';
import type { LocalDevice } from './plan-records';

/** Tells the user of each device whose battery needs a change; one with several outlets counts once. */
export function warnOfLowBatteries(devices: LocalDevice[]): void {
  for (const { battery, tType = 0, macaddr, name } of devices) {
    const speaksForItsBattery = !multiOutlet.has(tType) || macaddr.endsWith('_1');
    if (!speaksForItsBattery || !(battery <= limits.ADC_Low2)) continue;
    const howLow = isTooLow(battery) ? Lan.batteryMsg1 : Lan.batteryMsg2;
    const text = joinText(Lan.batteryMsg3, { name }, Lan.batteryMsg4, howLow);
    notice({ title: Lan.note, text, tone: 'error', buttons: [{ text: Lan.okText }] });
  }
}

/** Too low to move the valve. */
export const isTooLow = (battery: number): boolean => battery < limits.ADC_Lowest;
