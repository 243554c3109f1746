import { sendSocketCmd } from '@/app/link/commands';
import { loadTree, startLink } from '@/app/link/link';
import { whileCovered } from '@/app/screen/overlay';
import { showDeviceList } from '@/app/screen/panels';
import { okPopUp } from '@/app/screen/pop-ups';
import { endSession } from '@/app/session-end';
import { prepareMainScreen } from '@/devices/list/main-screen';
import { keepKnownGateways } from '@/local/link/known-gateways';
import { hideSplash } from '@/phone/splash';
import { reopenChanges } from '@/plans/stored/open-changes';
import type { GatewayRecord } from '@/protocol/records';
import { account, gateways, newerAppNote, outdatedAppNote, zoneOffset } from '@/services/account';
import { messageOf } from '@/services/http';
import { session } from '@/services/session';
import { renewHandshake } from '@/services/socket';
import { Lan } from '@/services/texts';
import { takeOverOldKeys } from '@/watering/instant/remembered-duration';
import { resumeTree } from './devices/list/device-tree';
import { gatewayInAddress, goToGateway } from './devices/list/shown-gateway';
import { offerUpdate } from './devices/messages/app-update';
import { fetchFirstImages } from './devices/messages/in-app-images';
import { serverEvents } from './server-events';

/** Builds the main screen: from the device list that is there, or from a fresh one of the server. */
export async function openMainScreen(): Promise<void> {
  prepareMainScreen();
  reopenChanges();
  renewHandshake();
  startLink(serverEvents);
  if (account.value) {
    goToGateway(gatewayInAddress());
    showDeviceList();
  } else {
    await openFreshDeviceList();
  }
}

async function openFreshDeviceList(): Promise<void> {
  try {
    await whileCovered(loadTree());
  } catch (error) {
    void hideSplash();
    return endSession({ tell: messageOf(error, Lan.failConServer) });
  }
  session.set('gTokenFlag', account.value?.gToken === 1 ? '1' : '0');
  resumeTree();
  takeOverOldKeys();
  void keepKnownGateways(gateways.value.map(({ macaddr }) => macaddr));
  goToGateway(gatewayInAddress());
  showDeviceList();
  setTimeout(() => void hideSplash(), gateways.value.length ? 500 : 0);
  const timeless = gateways.value.find((gateway) => zoneOffset(gateway) === undefined);
  if (timeless) requestTimeZone(timeless);
  else if (gateways.value.length) showAppNotes();
  fetchFirstImages();
}

/** Without its time zone a gateway has no clock: the server works the zone out, or asks the user. */
function requestTimeZone(gateway: GatewayRecord): void {
  const whenTimedOut = () => ({ text: Lan.noLocalTime });
  sendSocketCmd('nexoraLocalTime', JSON.stringify(gateway), {
    about: gateway.macaddr,
    periods: 2,
    whenTimedOut,
  });
}

function showAppNotes(): void {
  if (newerAppNote.value) void offerUpdate(newerAppNote.value);
  if (outdatedAppNote.value) okPopUp(Lan.note, outdatedAppNote.value);
}
