import { isAwaited } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { okPopUp } from '@/app/screen/pop-ups';
import { isInstantOn } from '@/devices/list/work-mode';
import { change } from '@/protocol/change';
import { DeviceType } from '@/protocol/device-types';
import { isSameDevice } from '@/protocol/ids';
import type { AnyDevice, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import type { ServerReports } from '@/protocol/reports';
import { gatewayOf } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { warnOfLowBatteries } from './battery';
import { endEcoPause, forgetPastEcoPause } from './eco-pause';
import { endRun } from './live-run';

/** One device of a report, and what is new about it. */
interface Entry {
  tId: string;
  t: number;
  fields: Partial<EndDeviceRecord>;
}

export function onBattery({ gId, more = [], ...one }: ServerReports['battery']): void {
  const entries = [...more.map(({ b, ...device }) => ({ ...device, battery: b })), one];
  for (const { tId, t, battery } of entries) {
    const devices = takeReport(gId, { tId, t, fields: { battery } });
    warnOfLowBatteries(devices.filter(isEndDevice));
  }
}

export function onSignalRSSI({ gId, more = [], ...one }: ServerReports['signalRSSI']): void {
  const entries = [...more.map(({ s, ...device }) => ({ ...device, signal: s })), one];
  for (const { tId, t, signal } of entries) takeReport(gId, { tId, t, fields: { signal } });
}

export function onPendravelOffline({ gId, more = [], ...one }: ServerReports['pendravelOffline']): void {
  for (const { tId, t } of [...more, one]) {
    const devices = takeReport(gId, { tId, t, fields: { status: 'Not connected' } });
    for (const device of devices.filter(isEndDevice)) {
      endRun(device);
      endEcoPause(device);
    }
  }
}

/**
 * Changes only the outlets that the report names, as each has a flow meter of its own. The other reports in this file
 * are about all outlets of a device.
 */
export function onFlowMeterStatus({ gId, more = [], ...one }: ServerReports['flowMeterStatus']): void {
  for (const { tId, t, fms } of [...more, one]) {
    const fields = fms === 'off' ? ({ fms, vel: 0 } as const) : ({ fms: 'on' } as const);
    const devices = takeReport(gId, { tId, t, fields }, (device) => device.macaddr === tId);
    if (devices.length && fms !== 'off' && meterWithPlug.has(t)) showPlugNote();
  }
}

export function onPendravelVer({ gId, tId, t, tVer }: ServerReports['pendravelVer']): void {
  takeReport(gId, { tId, t, fields: { tVer } });
}

/** Takes a report into the records of the device, one for each outlet. A device that reports counts as connected. */
function takeReport(
  gId: string,
  { tId, t, fields }: Entry,
  isMeant = (device: AnyDevice): boolean => isSameDevice(device, tId),
): AnyDevice[] {
  const gateway = gatewayOf(gId);
  if (!gateway) return [];
  const told = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
  const devices = listOf(gateway, t).filter(isMeant);
  // Only a new list tells whether the watering has ended. One is enough for all devices that come back together.
  if (!fields.status && devices.some(wasLostWithOrder) && !isAwaited('getAllDevices')) fetchTree();
  for (const device of devices) {
    change(device, { status: 'Connected', ...told });
    if (isEndDevice(device)) forgetPastEcoPause(device);
  }
  return devices;
}

function listOf({ pendravel = [], dWexlet = [], ext = [] }: GatewayRecord, type: number): AnyDevice[] {
  if (type === DeviceType.extender) return ext;
  return type === DeviceType.dataBox || type === DeviceType.soilSensor ? dWexlet : pendravel;
}

/** Whether a device was lost during an instant watering, which may have ended meanwhile without a report. */
const wasLostWithOrder = (device: AnyDevice): boolean =>
  device.status === 'Not connected' && isEndDevice(device) && isInstantOn(device);

const isEndDevice = (device: AnyDevice): device is EndDeviceRecord => 'currentMode' in device;

/** Water timers whose flow meter has a plug. */
const meterWithPlug: ReadonlySet<number> = new Set([
  DeviceType.flowTapTimer,
  DeviceType.flowTapTimer2,
  DeviceType.flowTapTimer2N32,
]);

function showPlugNote(): void {
  if (session.is('flowMeterNote')) return;
  session.set('flowMeterNote', true);
  okPopUp(Lan.imNote, Lan.fmp);
}
