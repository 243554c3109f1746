import { shown } from '@/app/garden/shown';
import { refused, refuseIf } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { closePanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { isInstantOn } from '@/devices/list/work-mode';
import { isWatering } from '@/devices/live/live-run';
import { localGateway, reachedGatewayTime } from '@/local/link/gateway';
import { remember } from '@/phone/memory';
import { mostPulses } from '@/plans/checks/limits';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { batteryTooLow, openingFault, refusesWithoutMaster } from '@/plans/checks/valve-opening';
import { ecoPulses, ecoSettings, rememberEcoMinutes, type EcoSettings } from '@/plans/editor/eco-settings';
import { durationFault, toSeconds, type TypedTime } from '@/plans/rules/durations';
import { pulseFault, toPulses } from '@/plans/rules/pulses';
import { change } from '@/protocol/change';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { partsOf } from '@/services/wall-time';
import { SELF_DEFINED } from '@/watering/instant/remembered-duration';
import { sendPlan } from './send-plan';
import { fillEcoTimes, raiseEcoTimes } from './slot-checks';

/** Minutes to choose from. */
export const presets = ['3', '5', '10', '15', '20', '25', '30', SELF_DEFINED];

interface InstantChoice {
  /** Whether Activate starts a watering, or stops one. */
  action: boolean;
  /** One of `presets`. */
  duration: string;
  /** What the user has typed; it counts if `duration` is `SELF_DEFINED`. */
  ownTime: TypedTime;
  eco: EcoSettings;
  /** Whether the section offers to return to the plan in force afterwards. */
  offersReturn: boolean;
  /** The user's answer, which no gateway gets. */
  wantsReturn: boolean;
}

/** What the user sets in the instant section of a device's page. */
export const instant = mainState((): InstantChoice => ({
  action: false,
  duration: '5',
  ownTime: { minutes: null },
  offersReturn: false,
  wantsReturn: false,
  eco: { status: false, on: { minutes: null }, off: { minutes: null } },
}));

/** Shows the device's instant watering if one is on, and otherwise offers what the user chose last. */
export function prepareInstant(device: EndDeviceRecord): void {
  const [last] = device.manualMode ?? [];
  const action = isInstantOn(device);
  const running = action && Math.floor(last.duration);
  const chosen = running ? String(running) : localStorage.getItem('wateringDurationM') || '5';
  const minutes = Number.parseInt(chosen === SELF_DEFINED ? (localStorage.getItem('selfDuration') ?? '') : chosen);
  change(instant, {
    action,
    duration: presets.includes(chosen) ? chosen : SELF_DEFINED,
    ownTime: { minutes: minutes || null },
    eco: ecoSettings(device, last),
    offersReturn: false,
  });
}

/** Brings the section up to date when the user opens it. */
export function refreshInstant({ currentMode, doBackSwitch }: EndDeviceRecord): void {
  instant.offersReturn = instant.action && currentMode !== 'N' && currentMode !== 'M';
  instant.wantsReturn = !!doBackSwitch;
}

export const chooseInstantAction = (action: boolean): void => void change(instant, { action, offersReturn: false });

export function toggleReturn(device: EndDeviceRecord): void {
  if (refused(refuseIf(!instant.wantsReturn && isWatering(device), Lan.note, Lan.noDoBack))) return;
  instant.wantsReturn = !instant.wantsReturn;
}

/** Starts or stops watering at once. A stop is never refused. */
export async function sendInstantChoice(device: EndDeviceRecord): Promise<void> {
  const { action, eco } = instant;
  // The tap may have left an eco field, whose check has just opened a pop-up.
  if (popUps.length) return;
  if (action) {
    // The order also goes out to a device that is out of reach: its gateway hands it on later.
    const at = { gateway: localGateway.value!, device };
    if (refused(batteryTooLow(device)) || refusesWithoutMaster(at)) return;
    if (refusesFault(durationFault(chosenTime()), { time: instant.ownTime })) return;
    // A sound duration is remembered for the next time, also when the pulses are then refused.
    rememberDuration();
    const fault = openingFault(at, toSeconds(chosenTime()), ecoPulses(eco));
    if (refusesPulses(device) || refusesFault(fault)) return;
    if (eco.status) rememberEcoMinutes(eco);
  }
  const { Y, X, Z, H, M } = partsOf(reachedGatewayTime());
  const pulses = { eco: eco.status, ecoOn: eco.on.minutes ?? 1, ecoOff: eco.off.minutes ?? 1 };
  const record = { action, duration: action ? chosenTime().minutes! : 0, Y, X, Z, H, M, ...pulses };
  if ((await sendPlan(device.macaddr, 'M', record)) && shown.device === device.macaddr) closePanel('device');
}

/** Corrects the eco times and checks the pulses when the user has turned the eco switch, or left one of its fields. */
export function settleInstantEco(device: EndDeviceRecord): void {
  raiseEcoTimes(instant.eco);
  refusesPulses(device);
}

/** Whether the duration can't be divided into these pulses. If so, the user has read why. */
function refusesPulses(device: EndDeviceRecord): boolean {
  const { eco } = instant;
  fillEcoTimes(eco);
  if (!eco.status || durationFault(chosenTime())) return false;
  const pulses = toPulses(eco);
  return refusesFault(pulseFault(toSeconds(chosenTime()), pulses, mostPulses(localGateway.value!, device, 'M')), {
    eco,
  });
}

function rememberDuration(): void {
  remember('wateringDurationM', instant.duration);
  if (instant.duration === SELF_DEFINED) remember('selfDuration', String(instant.ownTime.minutes));
}

const chosenTime = (): TypedTime =>
  instant.duration === SELF_DEFINED ? instant.ownTime : { minutes: Number(instant.duration) };
