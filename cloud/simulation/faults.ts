import { alarmType, outletCount, valveController, type AlarmType } from '../../src/protocol/device-types.ts';
import { bareId } from '../../src/protocol/ids.ts';
import type { AlarmSwitch, EndDeviceRecord, RaisedAlarm } from '../../src/protocol/records.ts';
import { outletsOf, type DeviceAt } from '../find.ts';
import { push } from '../server/phones.ts';
import { notify } from './logbook.ts';

type FlowFault = Exclude<RaisedAlarm, 'fallFlag'>;

const codes: Record<FlowFault, AlarmType> = {
  valveBroken: alarmType.ALARM_SHUTOFF_FAILED,
  noWater: alarmType.ALARM_CUTOFF,
  pbFlag: alarmType.ALARM_HIGH_VEL,
  pcFlag: alarmType.ALARM_LOW_VEL,
  sdf: alarmType.ALARM_ADV_SINGLE_DUR,
  adf: alarmType.ALARM_ADV_ACC_DUR_MAX,
  adf2: alarmType.ALARM_ADV_ACC_DUR_MIN,
  svf: alarmType.ALARM_ADV_SINGLE_VOL,
  avf: alarmType.ALARM_ADV_ACC_VOL_MAX,
  avf2: alarmType.ALARM_ADV_ACC_VOL_MIN,
};

const switches: Partial<Record<RaisedAlarm, AlarmSwitch>> = {
  ...({ fallFlag: 'fallAF', valveBroken: 'valveBrokenAF', noWater: 'noWaterAF' } as const),
  ...({ pbFlag: 'pbFlagAF', pcFlag: 'pcFlagAF' } as const),
};

/** A device notices a fault; somebody hears of it if the alarm is switched on. */
export function raiseAlarm(at: DeviceAt, alarm: RaisedAlarm): void {
  const { owner, gateway, device } = at;
  const alarmSwitch = switches[alarm];
  if (alarmSwitch && !device[alarmSwitch]) return;
  const gId = gateway.macaddr;
  if (alarm === 'fallFlag') {
    for (const outlet of outletsOf(gateway, device.macaddr)) outlet.fallFlag = true;
    push(owner, 'accAlarmStatus', { gId, ...sensorOf(device), status: true });
  } else {
    device[alarm] = true;
    push(owner, 'pnCondition', { gId, tId: device.macaddr, type: codes[alarm], status: alarm });
  }
  notify(at, '8', 'Fault alert', `${device.name} has a fault.`);
}

/**
 * Checks the flow of a watering once it has settled: raises alarms, and shuts the water off if the device is set so.
 */
export function checkFlow(at: DeviceAt, flow: number, shutOff: () => void): void {
  const { pbThrd, pcThrd, pbFlag, pcFlag, pbFlagAF, pcFlagAF, cvf, cvl } = at.device;
  const isHigh = flow > (pbThrd || 35_000) && pbFlagAF && !pbFlag;
  const isLow = flow < (pcThrd || 2000) && pcFlagAF && !pcFlag;
  if (isHigh) raiseAlarm(at, 'pbFlag');
  if (isLow) raiseAlarm(at, 'pcFlag');
  if ((isHigh && cvf) || (isLow && cvl)) shutOff();
}

/** The sensor for falls belongs to the whole device. */
export function sensorOf({ macaddr, tType = 0 }: EndDeviceRecord): { tId: string; t: number } {
  const isShared = !!outletCount[tType] && !valveController.has(tType);
  return { tId: isShared ? bareId(macaddr) : macaddr, t: tType };
}
