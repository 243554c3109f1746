import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { deviceOffline, gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp, okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { isOffline } from '@/phone/network';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

// No screen starts a packet test, or shows its result or the advice.

/** The test of a device's radio link that runs, or ran last. */
interface PacketTest {
  gatewayId: string;
  deviceId: string;
  pktSend: number;
  pktRecv: number;
  running: boolean;
}

export const packetTest = mainState(() => ({ test: undefined as PacketTest | undefined }));

/** Lets a gateway send packets to a device for half a minute, and counts those that arrive. */
export function startPacketTest(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const { macaddr: gMacaddr, _id: gId } = gateway;
  const { macaddr: tMacaddr, tType = 0 } = device;
  const gatewayAway = gatewayOfflineOrUnsynced(gateway, Lan.testErr3);
  const deviceAway = deviceOffline(device, Lan.testErr4);
  if (refused(phoneOffline, gatewayAway, deviceAway, ownerNotFollowed)) return;
  packetTest.test = { gatewayId: gMacaddr, deviceId: tMacaddr, pktSend: 0, pktRecv: 0, running: true };
  const payload = { gId, gMacaddr, tMacaddr, duration: 30_000, interval: 500, payload: 10, ...userFields(), tType };
  // The test itself, a sleeping device's first packet, and a margin: 55 seconds.
  sendSocketCmd('pendravelPERTest', payload, { about: tMacaddr, periods: 5.5, quiet: true, whenTimedOut: giveUp });
}

/** The state of a test, sent repeatedly while it runs. Another phone's test is kept, too. */
export function onPendravelPERTestRes(
  reply: ServerEvents['pendravelPERTest-res'],
  sent?: Sent<'pendravelPERTest'>,
): void {
  const { result, running, pktSend, pktRecv, gMacaddr: gatewayId, tMacaddr: deviceId } = reply;
  if (result === 'Succeed') {
    packetTest.test = { gatewayId, deviceId, pktSend, pktRecv, running };
  } else if (sent) {
    packetTest.test = undefined;
    if (result === 'Fail') return void errorPopUp(Lan.note, Lan.testErr2);
    if (result === 'gNotMatch') return void errorPopUp(Lan.errorTitle, Lan.testErr2);
    change(gatewayOf(gatewayId), { status: 'Not connected' });
    errorPopUp(Lan.errorTitle, `${Lan.testErr2} ${Lan.testErr5}`);
  }
}

/** How good a link is, by the percentage of packets that arrived, and whether advice is worth while. */
export function linkQuality({ pktSend, pktRecv }: Pick<PacketTest, 'pktSend' | 'pktRecv'>) {
  const percent = pktSend ? Math.round((100 * pktRecv) / pktSend) : 0;
  const grades = [
    { from: 90, quality: Lan.excellent },
    { from: 80, quality: Lan.veryGood },
    { from: 70, quality: Lan.good },
    { from: 40, quality: Lan.poor },
  ];
  const quality = grades.find(({ from }) => percent >= from)?.quality ?? Lan.veryPoor;
  return { percent, quality, needsAdvice: percent < 90 };
}

export function explainBetterLink(): PopUp {
  const steps = [Lan.impWt2, Lan.impWt3, Lan.impWt4, Lan.impWt5].map((step, index) => `${index + 1}) ${step}`);
  return okPopUp(Lan.improveTitle, [Lan.impWt1, ...steps, Lan.impWt6].join('\n'));
}

function giveUp(): { text: string } {
  packetTest.test = undefined;
  return { text: isOffline() ? Lan.testErr1 : Lan.testErr2 };
}
