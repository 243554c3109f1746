import { shownGateway } from '@/app/garden/shown';
import type { Sent } from '@/app/link/commands';
import { isCorrection } from '@/app/link/link';
import { linkStatus } from '@/devices/live/link-status';
import { resumeRuns, runStamps } from '@/devices/live/live-run';
import { resumePauses } from '@/devices/live/turned-off';
import { fetchDailyImages } from '@/devices/messages/in-app-images';
import type { ServerEvents } from '@/protocol/events';
import { gateways, keepDeviceList } from '@/services/account';
import { followOrCloseOpenPages } from './lost-device';
import { refreshShownGateway, storePositions } from './shown-gateway';

/** The whole device list, as it comes whenever the link is back, and when records may be wrong. */
export function onGetAllDevicesRes(reply: ServerEvents['getAllDevices-res'], sent?: Sent<'getAllDevices'>): void {
  keepDeviceList(reply);
  resumeTree();
  if (isCorrection(sent) && shownGateway.value) storePositions();
  else refreshShownGateway();
  followOrCloseOpenPages();
  if (!isCorrection(sent)) fetchDailyImages();
}

/** Lets everything that runs in a new device list go on from where the server saw it. */
export function resumeTree(): void {
  runStamps.clear();
  for (const gateway of gateways.value) {
    const devices = gateway.pendravel ?? [];
    resumeRuns(devices);
    resumePauses(gateway);
    devices.forEach((device) => (device.status = linkStatus(device, gateway)));
  }
}
