import type { Sent } from '@/app/commands';
import { isCorrection } from '@/app/link';
import { shownGateway } from '@/app/shown';
import type { ServerEvents } from '@/protocol/events';
import { gateways, setNexora } from '@/services/nexora';
import { resumeEcoPauses } from './eco-pause';
import { requestDailyImages } from './in-app-images';
import { linkStatus } from './link-status';
import { resumeRuns, runStamps } from './live-run';
import { followOpenDevice } from './lost-device';
import { keepPositions, refreshShownGateway } from './shown-gateway';

/** The whole device list, as it comes whenever the link is back; without a tree the old one stays. */
export function onGetAllDevicesRes(reply: ServerEvents['getAllDevices-res'], sent?: Sent<'getAllDevices'>): void {
  if (!reply.device) return;
  setNexora(reply);
  resumeTree();
  if (isCorrection(sent) && shownGateway.value) keepPositions();
  else refreshShownGateway();
  followOpenDevice();
  requestDailyImages();
}

/** Lets everything that runs in a new device list go on from where the server saw it. */
export function resumeTree(): void {
  runStamps.clear();
  for (const gateway of gateways.value) {
    const devices = gateway.pendravel ?? [];
    resumeRuns(devices);
    resumeEcoPauses(gateway);
    devices.forEach((device) => (device.status = linkStatus(device, gateway)));
  }
}
