import { isBetween } from '@/app/input/ask-for-number';
import { refuseEntry } from '@/app/input/refused-entry';
import { sendSocketCmd } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { openingFault, refusesToOpen } from '@/plans/checks/valve-opening';
import { LAST_MINUTE_OF_DAY } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord, InstantRun } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { MINUTE, toPhoneStamp } from '@/services/wall-time';
import { instantDraft, type RunEntry } from './instant-draft';
import { noteDoing } from './instant-order';

/**
 * Waters several times with pauses, as the user has filled in the dialog's table. False if that can't be; the user has
 * read why.
 */
export function startSeveralRuns(gateway: GatewayRecord, device: EndDeviceRecord): boolean {
  if (refused(phoneOffline) || refusesToOpen({ gateway, device })) return false;
  instantDraft.error = errorIn(instantDraft.multiInst);
  if (instantDraft.error) return false;
  const shortest = Math.min(...instantDraft.multiInst.map(({ dur }) => dur! * 60));
  if (refusesFault(openingFault({ gateway, device }, shortest))) return false;
  const time = gatewayTime(gateway, Date.now());
  if (time === undefined) {
    errorPopUp(Lan.note, words.clockUnknown);
    return false;
  }
  if (refused(ownerNotFollowed)) return false;
  const multiInst = stampRuns(instantDraft.multiInst, toPhoneStamp(time));
  const duration = multiInst.reduce((sum, { dur }) => sum + dur, 0);
  const order = { gId: gateway._id, tId: device.macaddr, duration, multiInst };
  noteDoing(device, sendSocketCmd('activateMultiInstant', order, { about: device.macaddr, periods: 2 }));
  return true;
}

function errorIn(runs: RunEntry[]): string {
  const withoutLength = runs.find(({ dur }) => !isInDay(dur));
  if (withoutLength) refuseEntry(withoutLength, 'dur');
  if (withoutLength) return Lan.multiInst1;
  const withoutPause = runs.slice(0, -1).find(({ off }) => !isInDay(off));
  if (withoutPause) refuseEntry(withoutPause, 'off');
  return withoutPause ? Lan.multiInst2 : '';
}

const isInDay = (minutes: number | null): boolean => isBetween(minutes, 1, LAST_MINUTE_OF_DAY);

/** Adds to each run when it starts and ends; the first one starts now. */
function stampRuns(runs: RunEntry[], now: number): InstantRun[] {
  let start = now;
  return runs.map(({ name, dur, off }, index) => {
    const pause = index < runs.length - 1 ? { off: off! } : {};
    const run = { sTs: start, eTs: start + dur! * MINUTE };
    start = run.eTs + (pause.off ?? 0) * MINUTE;
    return { ...(name && { name }), dur: dur!, ...pause, ...run, watering: false, waiting: false };
  });
}
