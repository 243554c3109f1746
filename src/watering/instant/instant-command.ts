import type { DeviceAt } from '@/app/garden/find-device';
import { waitOptions } from '@/app/link/addressing';
import { outOfReach, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { accountVolumeUnit } from '@/app/values/amounts';
import { roundToHundredths, roundVolume } from '@/app/values/rounding';
import { isSuspended } from '@/devices/list/work-mode';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { refusesPulses } from '@/plans/checks/refuse-pulses';
import { flowMeterMissing, openingFault, refusesToOpen } from '@/plans/checks/valve-opening';
import { ecoFields, ecoPulses, ecoSettings } from '@/plans/editor/eco-settings';
import { durationFault, splitDuration, toSeconds, type TypedTime } from '@/plans/rules/durations';
import { failSafeFault, volumeFault } from '@/plans/rules/volumes';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { instantDraft } from './instant-draft';
import { sendInstant, startNow, type InstantOrder } from './instant-order';
import { rememberDuration, SELF_DEFINED } from './remembered-duration';

/** Waters once, as the dialog is filled in. False if that can't be; the user is told why. */
export function startInstantWatering(gateway: GatewayRecord, device: EndDeviceRecord): boolean {
  const at = { gateway, device };
  if (refused(phoneOffline) || refusesToOpen(at)) return false;
  const byVolume = instantDraft.wType === 'v';
  const order = byVolume ? orderByVolume(at) : orderByDuration(at);
  if (!order || refused(ownerNotFollowed)) return false;
  if (byVolume && refused(flowMeterMissing(device))) return false;
  send(at, order);
  return true;
}

/** Tells the device to close its valve. Its eco settings stay what they were, and so does a pause. */
export function stopInstantWatering(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (refused(phoneOffline, outOfReach(gateway, device), ownerNotFollowed)) return;
  const [instant] = device.manualMode ?? [];
  const stop = { action: false, duration: 0, ...ecoFields(ecoSettings(device, instant)) } as const;
  // Without `susMode` the server would forget the paused plan, and nobody could resume it.
  const order: InstantOrder = isSuspended(device)
    ? { ...stop, ...startNow(gateway), susFlag: true, susMode: device.susMode ?? '' }
    : { ...stop, doBackSwitch: true, susFlag: false, wType: instant?.wType };
  send({ gateway, device }, order);
}

const send = (at: DeviceAt, order: InstantOrder): void => void sendInstant(at, order, waitOptions(at, { periods: 2 }));

function orderByDuration(at: DeviceAt): InstantOrder | undefined {
  const { duration: preset, ownTime, eco } = instantDraft;
  const isOwn = preset === SELF_DEFINED;
  const time: TypedTime = isOwn ? ownTime : splitDuration(Number(preset));
  if (isOwn && refusesFault(durationFault(ownTime), { time: ownTime })) return undefined;
  if (eco.status && refusesPulses(at, 'M', eco, toSeconds(time))) return undefined;
  if (refusesFault(openingFault(at, toSeconds(time), ecoPulses(eco)))) return undefined;
  rememberDuration(at.device.macaddr, { preset, minutes: ownTime.minutes, seconds: ownTime.seconds ?? null });
  const duration = roundToHundredths(time.minutes! + (time.seconds ?? 0) / 100);
  return { action: true, duration, ...ecoFields(eco), doBackSwitch: true, susFlag: false, wType: 'd' };
}

function orderByVolume(at: DeviceAt): InstantOrder | undefined {
  const { volExp, fsDur } = instantDraft;
  // The fail-safe time may end the watering before a master valve has opened.
  const fault = failSafeFault(fsDur) ?? volumeFault(volExp, accountVolumeUnit()) ?? openingFault(at, fsDur! * 60);
  if (refusesFault(fault, instantDraft)) return undefined;
  const amounts = { volExp: roundVolume(volExp!), fsDur: fsDur! };
  return { action: true, ...amounts, doBackSwitch: true, susFlag: false, wType: 'v', volU: accountVolumeUnit() };
}
