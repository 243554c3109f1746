import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { openPanel, shownPanel } from '@/app/screen/panels';
import { ask, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { textNaming } from '@/devices/list/orders-to-many';
import { stoppableDevices } from '@/devices/live/stop-first';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** A channel that a gateway may use, and how quiet it is, in percent. */
export interface RatedChannel {
  channel: number;
  quality: number;
}

/** The last scan: of which gateway, the channels from the best to the worst, and the one in use. */
export const channelScan = mainState(() => ({ gateway: '', channels: [] as RatedChannel[], currentChannel: 0 }));

/** Lets a gateway listen on all channels. */
export function scanChannels(gateway: GatewayRecord): void {
  if (refused(phoneOffline, gatewayOfflineOrUnsynced(gateway), ownerNotFollowed)) return;
  const { _id: gId, macaddr: gMacaddr } = gateway;
  sendSocketCmd('scanChannel', { gId, gMacaddr }, { about: gMacaddr, periods: 4, waiting: Lan.scanChannel });
}

export function onScanChannelRes(reply: ServerEvents['scanChannel-res'], sent?: Sent<'scanChannel'>): void {
  if (!sent) return;
  const channels = ratedChannels(reply.ED ?? []);
  if (reply.result !== 'Succeed' || !channels.length) return void errorPopUp(Lan.errorTitle, Lan.ofailtry);
  change(channelScan, { gateway: sent.about, channels, currentChannel: reply.channel ?? 0 });
  // After a time-out the user may have left the gateway's page. A late answer then opens no panel.
  if (shownPanel.value === 'gateway') openPanel('channel');
}

/** Changes the channel, once the user has confirmed it. It may take the devices a quarter of an hour to find that. */
export async function changeChannel(channel: number): Promise<void> {
  const present = gatewayOf(channelScan.gateway);
  const warning = textNaming(present ? stoppableDevices(present) : [], words.noStopMeanwhile);
  if (!(await ask(Lan.note, `${warning}\n\n${Lan.newChannel0}`.trim()))) return;
  const gateway = gatewayOf(channelScan.gateway);
  if (!gateway || refused(phoneOffline, gatewayOfflineOrUnsynced(gateway), ownerNotFollowed)) return;
  const { _id: gId, macaddr: gMacaddr } = gateway;
  sendSocketCmd('setChannel', { gId, gMacaddr, channel }, { about: gMacaddr, periods: 2 });
}

export function onSetChannelRes({ result, channel }: ServerEvents['setChannel-res'], sent?: Sent<'setChannel'>): void {
  if (!sent) return;
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, Lan.ofailtry);
  if (channelScan.gateway === sent.about) channelScan.currentChannel = channel;
  okPopUp(Lan.successTile, Lan.newChannel);
}

const FIRST_CHANNEL = 11;

const gatewayChannels = [11, 15, 20, 25, 26];

/** Rates the channels by their noise, from 0 to 255 for each channel from 11 on; the quietest comes first. */
export function ratedChannels(noise: number[]): RatedChannel[] {
  return gatewayChannels
    .map((channel) => ({ channel, noise: noise[channel - FIRST_CHANNEL] }))
    .filter((one) => Number.isFinite(one.noise))
    .sort((a, b) => a.noise - b.noise)
    .map((one) => ({ channel: one.channel, quality: Math.round((255 - one.noise) / 2.55) }));
}
