import type { ServerEvents } from '@/protocol/events';
import { setNexora } from '@/services/nexora';

/** The whole device list, as it comes whenever the link is back; without a tree the old one stays. */
export function onGetAllDevicesRes(reply: ServerEvents['getAllDevices-res']): void {
  setNexora(reply);
}
