import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { errorPopUp } from '@/app/screen/pop-ups';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { isOffline } from '@/phone/network';
import { change } from '@/protocol/change';
import { msgFmt, wFlag } from '@/protocol/device-types';
import type { EndDeviceRecord, GatewayRecord, InstantModeRecord } from '@/protocol/records';
import type { WateringReport } from '@/protocol/reports';
import { deviceOf, gatewayOf } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { Lan } from '@/services/texts';
import { endEcoPause, setEcoPauseEnd, startEcoPause } from './eco-pause';
import { HEARD_MS } from './guessed-runs';
import { startOf } from './instant-runs';
import { endRun, liveVolume, overdueAt, overdueDevices, positive, runStamps, runStart } from './live-run';
import { heardStop, noteStop } from './turned-off';
import { doesNothing } from './work-ahead';

/** Devices whose running watering an instant watering has replaced: the end of the old one must not end the new one. */
export const replacedRuns = new Set<string>();

/** How far a gateway's clock, which gives an order its time, may differ from what the app takes it for, in ms. */
const CLOCK_DIFFERENCE = 30_000;

/** A run begins or goes on. */
export function onWateringOn(report: WateringReport): void {
  const at = senderOf(report);
  if (!at) return;
  const { gateway, device } = at;
  const isTimed = (report.total ?? -1) >= 0;
  const isFirst = isFirstReport(report, isTimed);
  const wasOff = doesNothing(device);

  keepRun(device, correctVolumes(device, report), isTimed);
  if (isFirst) device.vol = 0;
  const reported = Date.now();
  runStamps.set(device.macaddr, {
    reported,
    overdue: overdueAt(device, 'afterReport', reported),
    began: isFirst ? reported : runStamps.get(device.macaddr)?.began,
    flow: { since: reported, rate: isFirst ? 0 : device.vel },
  });

  // Only a command makes a device water by volume. A run without any end was started with the device's button.
  const isOrdered = isTimed || report.wFlag === wFlag.WATERING_VOL;
  // After an OFF that had no order to end, this may still be water of a plan that was paused or ended before. The plan may
  // also have begun to water before the device heard of that.
  const stop = heardStop(device);
  const isOfPlan = !!stop?.didNothing && (runStart(device)! < stop.at || reported < stop.at + HEARD_MS);
  if (isOrdered && isInInstantMode(device) && !isOfPlan) {
    // The home network has ordered this. What an earlier watering has interrupted doesn't come back.
    if (wasOff) device.prevMode = 'M';
    device.manualMode[0].action = true;
  }
  // A run that the device's button has started leaves the pause of an eco watering as it is.
  if (report.trig !== 1) endEcoPause(device);
  if (isFirst && isTimed) warnOfWrongDatesIfShown(gateway);
}

/** A run is over, or pauses. Whatever times the report tells, nothing is left of the run. */
export function onWateringOff(report: WateringReport): void {
  const at = senderOf(report);
  if (!at) return;
  const { gateway, device } = at;
  const { isFakeOff, vel = 0 } = report;
  if (isFakeOff !== 1 && isFakeOff !== 2) endOrder(at, true);
  else if (isInInstantMode(device)) device.manualMode[0].action = true;
  endRun(device);
  change(device, { status: 'Connected', isFakeOff, vel, wFlag: wFlag.WATERING_DUR });
  if (isFakeOff === 0 && isInInstantMode(device)) restoreOrder(at);
  if (report.trig !== 1) startEcoPause(device, lengthOfPause(report));
  warnOfWrongDatesIfShown(gateway);
}

/** The flow meter has measured: the volume grows at this rate from now on. */
export function onFlowMeterValue(report: WateringReport): void {
  const device = senderOf(report)?.device;
  if (!device) return;
  const stamps = runStamps.get(device.macaddr);
  if (stamps) {
    const moment = Date.now();
    const { began } = stamps;
    const rate = report.vel ?? 0;
    const volume = liveVolume(device, moment);
    device.vol = volume || !began ? volume : Math.round((rate * (moment - began)) / 60_000);
    stamps.flow = { since: moment, rate };
  }
  onFlowRateAverage(report);
}

/** Only the rate that is shown changes. */
export function onFlowRateAverage(report: WateringReport): void {
  const device = senderOf(report)?.device;
  change(device, { vel: report.vel ?? 0, status: 'Connected' });
}

/** The gateway tells when the present eco pause ends. */
export function onEcoWaitTimeStamp(report: WateringReport): void {
  const at = senderOf(report);
  if (at && report.ecoW !== undefined) setEcoPauseEnd(at.device, at.gateway, report.ecoW);
}

/** A run whose time passes without a report is over; a phone without network may just not have heard of it. */
export function watchMissingReports(): void {
  watch(now, (moment) => {
    const missing = overdueDevices(moment);
    missing.forEach(endLostRun);
    if (missing.length && isOffline()) errorPopUp(Lan.note, Lan.failedWateringStatus);
  });
}

function endLostRun(id: string): void {
  const at = findDevice(id);
  if (at && at.device.total !== -1) endOrder(at, false);
  if (at) endRun(at.device);
  else runStamps.delete(id);
}

function senderOf({ gId, tId }: WateringReport): DeviceAt | undefined {
  const gateway = gatewayOf(gId);
  const device = deviceOf(gId, tId);
  return gateway && device && { gateway, device };
}

/** A valve controller's first report may already be a few seconds into the run. */
function isFirstReport({ onDuration = 0, onDurSec, total, totalSec, rpt1 }: WateringReport, isTimed: boolean): boolean {
  if (!isTimed) return onDuration === 0 && !positive(onDurSec);
  return rpt1 === true || (onDuration === total && total * 60 + positive(totalSec) > 0);
}

function keepRun(device: EndDeviceRecord, report: WateringReport, isTimed: boolean): void {
  const { onDuration = 0, vel = 0, vol = 0, volExp } = report;
  const total = isTimed ? report.total : -1;
  const seconds = { onDurSec: positive(report.onDurSec), totalSec: positive(report.totalSec) };
  change(device, { status: 'Connected', onDuration, total, ...seconds, vel, vol });
  device.wFlag = isTimed ? wFlag.WATERING_DUR : report.wFlag;
  if (isTimed) device.isFakeOff = report.isFakeOff;
  else if (volExp) device.volExp = volExp;
}

/** Older devices measure a run by volume without the correction of their flow meter. */
function correctVolumes({ fmc }: EndDeviceRecord, report: WateringReport): WateringReport {
  const { total = -1, vol = 0, volExp = 0, msgF = msgFmt.FMT_0 } = report;
  if (total >= 0 || volExp <= 0 || !fmc || fmc < 0 || msgF >= msgFmt.FMT_2) return report;
  return { ...report, vol: Math.round(vol * fmc), volExp: Math.round(volExp * fmc) };
}

const isInInstantMode = ({ currentMode, manualMode }: EndDeviceRecord): boolean =>
  currentMode === 'M' && !!manualMode?.[0];

/** The end of a run also ends the device's instant order, in whatever mode the device is by now. */
function endOrder(at: DeviceAt, isHeard: boolean): void {
  const { device } = at;
  const instant = device.manualMode?.[0];
  if (!instant || isStillToCome(instant, at)) return;
  const didNothing = doesNothing(device);
  instant.action = false;
  noteStop(device, didNothing, isHeard);
}

/**
 * Whether an order still waits for its start: the run that ends began before the time of the order, so it is another
 * one. An order to stop has a time, but no length; one by volume has no length either. But once a pause has brought the
 * plan back, nobody can have ordered a stop.
 */
function isStillToCome(instant: InstantModeRecord, { gateway, device }: DeviceAt): boolean {
  const start = startOf(instant);
  const began = gatewayTime(gateway, runStart(device) ?? Date.now());
  const isStart = instant.duration > 0 || (instant.wType === 'v' && device.currentMode !== 'M');
  if (!isStart || start === undefined || began === undefined) return false;
  return start - began > CLOCK_DIFFERENCE;
}

/** Sends the length of an instant watering again, which the server loses when the replaced run ends. */
function restoreOrder(at: DeviceAt): void {
  const { macaddr, manualMode } = at.device;
  if (!replacedRuns.has(macaddr)) return;
  sendSocketCmd('resetManualMode', { ...addressOf(at), duration: manualMode[0].duration });
}

/** Seconds of the eco pause that begins with the end of a run. */
function lengthOfPause({ ecoFlag, ecoSuspend, ecoSuspendS }: WateringReport): number {
  return ecoFlag === 1 || ecoFlag === 3 ? positive(ecoSuspend) * 60 + positive(ecoSuspendS) : 0;
}

function warnOfWrongDatesIfShown({ macaddr }: GatewayRecord): void {
  if (macaddr === shown.gateway) warnOfWrongDates(macaddr);
}
