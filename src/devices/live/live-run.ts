import { reactive, toRaw } from 'vue';
import { abilities } from '@/app/garden/capabilities';
import { change } from '@/protocol/change';
import { DeviceType, wFlag } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { treeStamps } from '@/services/account';
import { now } from '@/services/heartbeat';

/** What a watering report leaves behind beside the record: from these stamps the screens tell how far a run is. */
export interface RunStamps {
  /** When the report came, by the phone's clock. A report from a device list is dated back by its age. */
  reported: number;
  /** When the next report is so late that the run counts as over. */
  overdue?: number;
  /** When the run began, if its first report came here. */
  began?: number;
  /**
   * From `since` on, the volume grows by `rate` mL a minute. The rate on the screen (`device.vel`) may be another one.
   */
  flow?: { since: number; rate: number };
}

/** By the ID of the device. */
export const runStamps = reactive(new Map<string, RunStamps>());

/** A report comes every minute. Without a new one, time and volume count on for only so many seconds. */
const SECONDS_COUNTED = 59;
const FLOW_SECONDS_COUNTED = 70;

/** An open-ended run whose `dur` has this value is not shown on the card. */
const HIDDEN_RUN = 2 ** 31 - 1;

/** Waters for a time, until a volume is reached, or until somebody stops it. */
export type RunKind = 'timed' | 'volume' | 'openEnded';

export interface LiveRun {
  kind: RunKind;
  /** Watered so far. */
  minutes: number;
  seconds: number;
  /** mL so far. */
  volume: number;
  /** From 0 to 1; undefined for a run without an end. */
  progress?: number;
}

/** Any run at all, also one that has no place on a card. */
export const isWatering = (device: EndDeviceRecord): boolean => device.total === -1 || hasTimedRun(device);

/** The kind of run that a card shows. */
export function runKind(device: EndDeviceRecord): RunKind | undefined {
  const byVolume = device.wFlag === wFlag.WATERING_VOL;
  if (hasTimedRun(device)) return byVolume ? undefined : 'timed';
  if (device.total !== -1) return undefined;
  if (byVolume) return 'volume';
  return device.dur === HIDDEN_RUN ? undefined : 'openEnded';
}

/** How far a device's run is at this moment; undefined when there is nothing to show. */
export function liveRun(device: EndDeviceRecord, moment = now.value): LiveRun | undefined {
  const kind = runKind(device);
  if (!kind) return undefined;
  const stamps = runStamps.get(device.macaddr);
  const seconds = secondsSince(stamps?.reported, moment, SECONDS_COUNTED);
  const volume = liveVolume(device, moment);
  if (kind === 'timed') return { kind, volume, ...timedRun(device, seconds) };
  const minutes = Math.round(secondsWatered(device) / 60);
  const progress = kind === 'volume' && device.volExp ? volume / device.volExp : undefined;
  return { kind, minutes, seconds, volume, progress };
}

/** When the present run began, by its last report; undefined when the device doesn't water. */
export function runStart(device: EndDeviceRecord): number | undefined {
  const reported = runStamps.get(device.macaddr)?.reported;
  return reported && reported - secondsWatered(device) * 1000;
}

/** mL of the present run, estimated between two reports. */
export function liveVolume(device: EndDeviceRecord, moment = now.value): number {
  const flow = runStamps.get(device.macaddr)?.flow;
  const grown = flow ? (flow.rate * secondsSince(flow.since, moment, FLOW_SECONDS_COUNTED)) / 60 : 0;
  return (device.vol ?? 0) + Math.round(grown);
}

/**
 * After new records from the server: goes on counting each running watering from its last report, whose age they tell.
 */
export function resumeRuns(devices: EndDeviceRecord[]): void {
  const serverTime = treeStamps.serverTime + Date.now() - treeStamps.receivedAt;
  for (const device of devices) {
    runStamps.delete(device.macaddr);
    if (!isWatering(device)) continue;
    const age = device.onStamp ? Math.max(0, Math.floor((serverTime - device.onStamp) / 1000)) : 0;
    const reported = Date.now() - (age <= SECONDS_COUNTED ? age * 1000 : 0);
    runStamps.set(device.macaddr, {
      reported,
      overdue: overdueAt(device, 'afterList', reported, Date.now() - age * 1000),
      flow: { since: reported, rate: device.vel || 0 },
    });
  }
}

/** Ends a run in the records: it is over, or no more reports of it can come. */
export function endRun(device: EndDeviceRecord): void {
  change(device, { onDuration: 0, onDurSec: 0, total: 0, totalSec: 0, vel: 0 });
  runStamps.delete(device.macaddr);
}

/**
 * When a run counts as over if no further report comes: after about a minute if it may end soon, otherwise after its
 * remaining time and that minute. `heard`: when the server got the last report, perhaps long before it sent the list. A
 * run without an end is watched only after a report.
 */
export function overdueAt(
  device: EndDeviceRecord,
  wait: 'afterReport' | 'afterList',
  reported: number,
  heard = reported,
): number | undefined {
  const { everyRun, [wait]: patience } = abilities.missingReport;
  const isOpenEnded = device.total === -1;
  const isWatched = isOpenEnded ? wait === 'afterReport' : device.onDuration < 3;
  if (everyRun || isWatched) return reported + patience * 1000;
  return isOpenEnded ? undefined : heard + (secondsTold(device) + patience) * 1000;
}

/** The devices whose next report should have come long ago. */
export const overdueDevices = (moment: number): string[] =>
  [...toRaw(runStamps)].filter(([, { overdue }]) => overdue !== undefined && overdue <= moment).map(([id]) => id);

/** A report or a device list may leave seconds out, or send them below 0. */
export const positive = (value: number | undefined): number => (value && value > 0 ? value : 0);

/** Seconds that the present run had lasted when the device reported: of a timed one it tells those that are left. */
const secondsWatered = (device: EndDeviceRecord): number =>
  device.total === -1 ? secondsTold(device) : lengthOf(device) - secondsTold(device);

const secondsTold = ({ onDuration, onDurSec }: EndDeviceRecord): number => onDuration * 60 + positive(onDurSec);

const lengthOf = ({ total, totalSec }: EndDeviceRecord): number => total * 60 + positive(totalSec);

const hasTimedRun = ({ onDuration, onDurSec, total, totalSec }: EndDeviceRecord): boolean =>
  ((onDuration > 0 || onDurSec > 0) && total > 0) || (onDuration === 0 && totalSec > 0);

function timedRun(device: EndDeviceRecord, seconds: number): Pick<LiveRun, 'minutes' | 'seconds' | 'progress'> {
  const watered = secondsWatered(device);
  const minutes = Math.round(watered / 60);
  const done = countsWholeMinutes(device) ? (device.total - device.onDuration) * 60 : watered;
  return {
    minutes,
    // The last minute may be shorter than 60 seconds.
    seconds: minutes === device.total ? Math.min(seconds, positive(device.totalSec)) : seconds,
    progress: (done + seconds) / lengthOf(device),
  };
}

const countsWholeMinutes = ({ tType }: EndDeviceRecord): boolean =>
  tType === DeviceType.tapTimer2 || tType === DeviceType.flowTapTimer2;

const secondsSince = (stamp: number | undefined, moment: number, most: number): number =>
  stamp === undefined ? 0 : Math.min(most, Math.max(0, Math.floor((moment - stamp) / 1000)));
