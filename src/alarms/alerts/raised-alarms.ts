import { sentence } from '@/app/values/sentence';
import { isWatering } from '@/devices/live/live-run';
import { alarmNames, isAlarm } from '@/protocol/alarm-fields';
import { alarmType, DeviceType } from '@/protocol/device-types';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord, RaisedAlarm } from '@/protocol/records';
import type { ServerReports } from '@/protocol/reports';
import { deviceOf, gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';

type Option = keyof EndDeviceRecord;

/**
 * What a card says of an alarm, the option to turn the water off, and for alarms that end the watch over the flow the
 * option to go on watching.
 */
const alarms: Record<RaisedAlarm, [text: keyof typeof Lan, shutsOff?: Option, watchesOn?: Option]> = {
  fallFlag: ['falert1'],
  valveBroken: ['falert2'],
  noWater: ['falert3'],
  pbFlag: ['falert4', 'cvf', 'pbc'],
  pcFlag: ['falert5', 'cvl', 'pcc'],
  sdf: ['falert6', 'sdo'],
  adf: ['falert7', 'ado'],
  adf2: ['falert8'],
  svf: ['falert9', 'svo'],
  avf: ['falert10', 'avo'],
  avf2: ['falert11'],
};

/**
 * What a device has raised and nobody has dismissed. A banner says that the water was turned off only until it flows
 * again: the next watering runs through the same leak, maybe unwatched.
 */
export const raisedAlarms = (device: EndDeviceRecord): { alarm: RaisedAlarm; text: string }[] =>
  alarmNames
    .filter((alarm) => device[alarm])
    .map((alarm) => {
      const [text, shutsOff, watchesOn] = alarms[alarm];
      const isOff = !!shutsOff && !!device[shutsOff] && !isWatering(device);
      const isUnwatched = !!watchesOn && !device[watchesOn] && !isWatering(device);
      return { alarm, text: sentence(Lan[text], isOff ? Lan.falert4b : '', isUnwatched ? words.flowUnwatched : '') };
    });

/** Takes over from another record of a device which alarms it has raised. */
export function keepAlarms(device: EndDeviceRecord, told: EndDeviceRecord): void {
  for (const alarm of alarmNames) device[alarm] = !!told[alarm];
}

/** A device has fallen off its tap, or hangs there again. */
export function onAccAlarmStatus({ gId, tId, t, status }: ServerReports['accAlarmStatus']): void {
  const hasOutlets = t === DeviceType.twinTapTimer || t === DeviceType.twinTapTimerN32;
  for (const device of gatewayOf(gId)?.pendravel ?? []) {
    const isMeant = hasOutlets ? bareId(device.macaddr) === tId : device.macaddr === tId;
    if (isMeant && device.fallAF) device.fallFlag = status;
  }
}

/** A fault of flow or valve; only its dismissal takes it back. */
export function onPnCondition({ gId, tId, type, status }: ServerReports['pnCondition']): void {
  const device = deviceOf(gId, tId);
  if (!device || !isAlarm(status)) return;
  const hasSwitch = (type ?? 0) <= alarmType.ALARM_LOW_VEL;
  const isWanted = !hasSwitch || !!device[`${status}AF` as keyof EndDeviceRecord];
  if (isWanted && (type ?? 0) <= alarmType.ALARM_ADV_ACC_VOL_MIN) device[status] = true;
}
