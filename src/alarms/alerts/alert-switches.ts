import { hasAdvancedFlow } from '@/app/garden/capabilities';
import { findDevice, outletsOf, type DeviceAt } from '@/app/garden/find-device';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import {
  deviceOffline,
  gatewayOfflineOrUnsynced,
  ownerNotFollowed,
  phoneOffline,
  refused,
  refuseIf,
  type Guard,
} from '@/app/link/guards';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp } from '@/app/screen/pop-ups';
import { changeParameter, parameter } from '@/devices/details/device-parameters';
import { isWatering } from '@/devices/live/live-run';
import type { ServerEvents } from '@/protocol/events';
import { isSameDevice } from '@/protocol/ids';
import type { AlarmSwitch, EndDeviceRecord } from '@/protocol/records';
import { deviceOf, gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { askForConsent } from './first-enabling';

const flowAlerts: AlarmSwitch[] = ['valveBrokenAF', 'noWaterAF', 'pbFlagAF', 'pcFlagAF'];

/** Whether any of the alerts is on that need a flow meter. Without a flow meter they don't count. */
export const isAnyFlowAlertOn = (device: EndDeviceRecord): boolean =>
  device.fms === 'on' && flowAlerts.some((alert) => device[alert]);

type FaultAlert = Extract<AlarmSwitch, 'valveBrokenAF' | 'noWaterAF'>;

/** Whether a device tells when it falls. A change under way shows already, until it fails or gets lost. */
export function tellsFall(device: EndDeviceRecord): boolean {
  const asked = awaitedPayloads('activateAcc').find(({ tId }) => isSameDevice(device, tId));
  return asked?.status ?? device.fallAF;
}

/** Whether a device tells of a stuck valve, or of missing water; a change under way shows already. */
export function tellsFault(device: EndDeviceRecord, item: FaultAlert): boolean {
  const asked = awaitedPayloads('changeSubAlarm').find(({ tId, alarm }) => tId === device.macaddr && alarm === item);
  return asked?.flag ?? !!parameter(device, item);
}

/** Turns an alert on or off. Before the first one is turned on, the user is told what alerts are. */
export async function changeAlert(device: EndDeviceRecord, item: 'fallAF' | FaultAlert, flag: boolean): Promise<void> {
  if (flag && !(await askForConsent(device))) return;
  const at = findDevice(device.macaddr);
  if (!at) return;
  if (item === 'fallAF') changeFallAlert(at, flag);
  else changeFaultAlert(at, item, flag);
}

/** The device itself sets its sensor up, which takes up to a minute. */
function changeFallAlert(at: DeviceAt, status: boolean): void {
  const { gateway, device } = at;
  const others = gateway.pendravel!.filter(
    (one) => one.macaddr !== device.macaddr && isSameDevice(one, device.macaddr),
  );
  const waters = refuseIf(isWatering(device), Lan.note, Lan.stopW);
  const otherWaters = refuseIf(others.some(isWatering), Lan.note, Lan.stopW2);
  if (refused(phoneOffline, ...unlessBothConnected(at), waters, otherWaters, ownerNotFollowed)) return;
  const { macaddr: about, tType: t = 0 } = device;
  const options = { about, periods: 6, waiting: Lan.setupFs };
  sendSocketCmd('activateAcc', { ...keysOf(at), t, status, ...userFields() }, options);
}

function changeFaultAlert(at: DeviceAt, alarm: FaultAlert, flag: boolean): void {
  const { gateway, device } = at;
  if (refused(phoneOffline, ...unlessBothConnected(at))) return;
  if (hasAdvancedFlow(gateway, device)) return changeParameter(gateway, device, { field: alarm, value: flag });
  if (refused(ownerNotFollowed)) return;
  sendSocketCmd('changeSubAlarm', { ...keysOf(at), ...userFields(), alarm, flag }, { about: device.macaddr });
}

/** Success only means that the device has begun: `accFnStatus` tells the result. */
export function onActivateAccRes({ result }: ServerEvents['activateAcc-res'], sent?: Sent<'activateAcc'>): void {
  if (sent && result !== 'Succeed') errorPopUp(Lan.errorTitle, Lan.ofailtry);
}

/** The sensor of a device, which its outlets share, is on or off now. */
export function onAccFnStatus(report: ServerEvents['accFnStatus'], sent?: Sent<'activateAcc'>): void {
  for (const outlet of outletsAt(report)) outlet.fallAF = report.status;
  if (sent && !isSensorSet(report, sent)) errorPopUp(Lan.errorTitle, Lan.ofailtry);
}

/** Whether a device has done what this phone asked for. */
export const isSensorSet = (report: ServerEvents['accFnStatus'], { payload }: Sent<'activateAcc'>): boolean =>
  outletsAt(report).length > 0 && report.status === payload.status;

const outletsAt = ({ gId, tId }: ServerEvents['accFnStatus']): EndDeviceRecord[] =>
  tId ? outletsOf(gatewayOf(gId), tId) : [];

export function onChangeSubAlarmRes(reply: ServerEvents['changeSubAlarm-res'], sent?: Sent<'changeSubAlarm'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.ofailtry));
  const { gId, tId, alarm, flag } = reply;
  const device = deviceOf(gId, tId);
  if (device && (alarm === 'valveBrokenAF' || alarm === 'noWaterAF')) device[alarm] = flag;
}

const unlessBothConnected = ({ gateway, device }: DeviceAt): Guard[] => [
  gatewayOfflineOrUnsynced(gateway, Lan.gtol, Lan.note),
  deviceOffline(device, Lan.gtol, Lan.note),
];

const keysOf = ({ gateway, device }: DeviceAt) => ({ _id: gateway._id, gId: gateway.macaddr, tId: device.macaddr });
