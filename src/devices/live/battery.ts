import { mainState } from '@/app/screen/main-state';
import { joinText, notice, type PopUpText } from '@/app/screen/pop-ups';
import { multiOutlet, valveController } from '@/protocol/device-types';
import type { DataBoxRecord, EndDeviceRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';

type Powered = Pick<EndDeviceRecord, 'battery' | 'batt' | 'tType'> | DataBoxRecord;

/** The readings at which a device's battery is full, low, too low to move a valve, and empty. */
export function batteryLevels(device: Powered): { full: number; low: number; lowest: number; empty: number } {
  const { ADC_Full, ADC_Low2, ADC_Lowest, ADC_shutdown, nineVolt } = systemParameters.value;
  if (!valveController.has(device.tType ?? 0)) {
    return { full: ADC_Full, low: ADC_Low2, lowest: ADC_Lowest, empty: ADC_shutdown };
  }
  const kind = nineVolt[('batt' in device && device.batt) || 1] ?? nineVolt[1];
  return { full: kind.ADC_Full, low: kind.lowPwrADC, lowest: kind.stopWateringADC, empty: kind.noPwrADC };
}

/** At least 1; a fresh battery may have more than 100. */
export function batteryPercent(device: Powered): number {
  const { full, empty } = batteryLevels(device);
  return Math.max(1, Math.round(((device.battery - empty) * 100) / (full - empty)) || 0);
}

/** Whether the battery's state is known: a gateway on the home network may not tell it. */
export const hasBatteryReading = ({ battery }: Powered): boolean => !Number.isNaN(battery);

/** What the user reads: no battery is more than full. */
export const batteryText = (device: Powered): string =>
  hasBatteryReading(device) ? `${Math.min(100, batteryPercent(device))}%` : '--';

/** Tells the user of each device whose battery needs a change; one with several outlets counts once. */
export function warnOfLowBatteries(devices: EndDeviceRecord[]): void {
  devices.filter(speaksForItsBattery).filter(isLow).forEach(warn);
}

const speaksForItsBattery = ({ tType, macaddr }: EndDeviceRecord): boolean =>
  !multiOutlet.has(tType ?? 0) || macaddr.endsWith('_1');

const isLow = (device: EndDeviceRecord): boolean => device.battery < batteryLevels(device).low;

function warn(device: EndDeviceRecord): void {
  const isTooLow = device.battery < batteryLevels(device).lowest;
  const howLow = isTooLow ? Lan.batteryMsg1 : Lan.batteryMsg2;
  const text = joinText(Lan.batteryMsg3, { name: device.name }, Lan.batteryMsg4, howLow, Lan.battErrTxt);
  const { unread } = warnings;
  const isFirst = !unread.size;
  unread.set(device.macaddr, { text, isTooLow });
  if (isFirst) void showInTurn(unread);
}

interface Warning {
  text: PopUpText;
  /** Whether the battery can't move the valve any more. */
  isTooLow: boolean;
}

/**
 * Warnings that the user hasn't read. They are kept by device, so that a new connection doesn't add the same ones
 * again. The first is on screen, the others wait for it.
 */
const warnings = mainState(() => ({ unread: new Map<string, Warning>() }));

async function showInTurn(unread: Map<string, Warning>): Promise<void> {
  for (const [device, { text, isTooLow }] of unread) {
    await notice({ title: Lan.note, text, tone: 'error', buttons: [{ text: Lan.okText }] }).closed;
    const newest = unread.get(device);
    unread.delete(device);
    // The battery has become worse than the user has just read.
    if (newest?.isTooLow && !isTooLow) unread.set(device, newest);
  }
}
