import { findDevice } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import { refuseEntry } from '@/app/input/refused-entry';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { closePanel, goBack, openPanel } from '@/app/screen/panels';
import { accountVolumeUnit } from '@/app/values/amounts';
import { roundToHundredths } from '@/app/values/rounding';
import { deviceSettings } from '@/devices/details/device-options';
import { isWatering } from '@/devices/live/live-run';
import { change } from '@/protocol/change';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import { PBThrd_G, PBThrd_L, PCThrd_G, PCThrd_L } from '@/protocol/limits';
import type { EndDeviceRecord, VolumeUnit } from '@/protocol/records';
import { ML_PER_GALLON, ML_PER_LITRE } from '@/protocol/units';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

type Threshold = Commands['editPipeCheckThrd']['flag'];

/** Seconds from the start of a watering until its flow counts. */
export const startDelays = [5, 10, 30, 60, 90, 120, 180, 300, 420, 600] as const;

const mlPer: Record<VolumeUnit, number> = { L: ML_PER_LITRE, G: ML_PER_GALLON };

const range: Record<VolumeUnit, [min: number, max: number]> = {
  L: [PCThrd_L, PBThrd_L],
  G: [PCThrd_G, PBThrd_G],
};

interface Draft {
  flag: Threshold;
  /** The unit that the page began with; the account may get another one meanwhile. */
  unit: VolumeUnit;
  rate: number | null;
  /** The `rate` that the page began with. It is rounded: if the user leaves it as it is, the stored threshold stays. */
  rateAtFirst: number;
  /** How long after the start of a watering its flow counts, in ms. */
  pDelay: number;
  /** Measurements before an alarm: the fewer, the more sensitive. */
  max: number;
  error: string;
}

/** What is typed on the page of a threshold. */
export const thresholdDraft = mainState((): Draft => ({
  flag: 'pbThrd',
  unit: 'L',
  rate: null,
  rateAtFirst: 0,
  pDelay: 0,
  max: 3,
  error: '',
}));

export function openFlowThreshold(device: EndDeviceRecord, flag: Threshold): void {
  const settings = deviceSettings(device);
  const unit = accountVolumeUnit();
  const rate = roundToHundredths(settings[flag] / mlPer[unit]);
  const { pDelay } = settings;
  const max = measurementCount(device, flag);
  change(thresholdDraft, { flag, unit, rate, rateAtFirst: rate, pDelay, max, error: '' });
  openPanel('flowThreshold');
}

/** Checks and sends the page; without a change it is just left. */
export function saveFlowThreshold(): void {
  const at = findDevice(shown.device);
  if (!at) return;
  const { device } = at;
  const { flag, unit, rate, rateAtFirst, pDelay, max } = thresholdDraft;
  thresholdDraft.error = problemOf(rate, unit);
  if (thresholdDraft.error) return refuseEntry(thresholdDraft, 'rate');
  if (refused(refuseIf(isWatering(device), Lan.note, Lan.stopW))) return;
  const stored = deviceSettings(device);
  const thrd = rate === rateAtFirst ? stored[flag] : Math.round(rate! * mlPer[unit]);
  if (thrd === stored[flag] && pDelay === stored.pDelay && max === measurementCount(device, flag)) return void goBack();
  if (refused(phoneOffline, ownerNotFollowed)) return;
  const payload = { ...addressOf(at), flag, thrd, max, pDelay, ...userFields() };
  sendSocketCmd('editPipeCheckThrd', payload, { about: device.macaddr });
}

export function onEditPipeCheckThrdRes(
  reply: ServerEvents['editPipeCheckThrd-res'],
  sent?: Sent<'editPipeCheckThrd'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, flag, thrd, pDelay, max } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (flag === 'pbThrd') change(device, { pbThrd: thrd, pDelay, pbm: max });
  if (flag === 'pcThrd') change(device, { pcThrd: thrd, pDelay, pcm: max });
  if (sent?.about === shown.device) closePanel('flowThreshold');
}

function problemOf(rate: number | null, unit: VolumeUnit): string {
  const [min, max] = range[unit];
  if (!rate) return Lan.isRequired;
  if (rate > max) return Lan.pCheckErr1 + max + Lan.pCheckErr3;
  return rate < min ? Lan.pCheckErr2 + min + Lan.pCheckErr3b : '';
}

function measurementCount({ pbm, pcm }: EndDeviceRecord, flag: Threshold): number {
  const stored = (flag === 'pbThrd' ? pbm : pcm) ?? 0;
  return stored >= 1 && stored <= 5 ? stored : 3;
}
