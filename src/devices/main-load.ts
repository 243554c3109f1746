import { owners } from '@/auth/owner-list';
import { sendSocketCmd } from '@/app/commands';
import { startLink, treeIsFresh } from '@/app/link';
import { resetMainState } from '@/app/main-state';
import { whileCovered } from '@/app/overlay';
import { showDeviceList } from '@/app/panels';
import { okPopUp } from '@/app/pop-ups';
import { serverEvents } from '@/app/server-events';
import { endSession } from '@/app/session-end';
import { saveGIdList } from '@/local/known-gateways';
import { hideSplash } from '@/phone/splash';
import type { GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import {
  account,
  gateways,
  loadDeviceList,
  newerAppNote,
  outdatedAppNote,
  owner,
  user,
  zoneOffset,
} from '@/services/nexora';
import { isInviteeSession, session } from '@/services/session';
import { renewHandshake } from '@/services/socket';
import { takeOverOldKeys } from '@/watering/remembered-duration';
import { gotoAppStore } from './app-update';
import { resumeTree } from './device-tree';
import { watchGatewayDay } from './gateway-day';
import { requestFirstImages } from './in-app-images';
import { gatewayInAddress, showGateway } from './shown-gateway';
import { watchMissingReports } from './watering-reports';

/** Builds the main screen: from the device list that is there, or from a fresh one of the server. */
export async function openMainScreen(): Promise<void> {
  prepareMainScreen();
  renewHandshake();
  startLink(serverEvents);
  if (account.value) {
    showGateway(gatewayInAddress());
    showDeviceList();
  } else {
    await openFreshDeviceList();
  }
}

/** What a main screen begins with, whichever way its gateways are reached. */
export function prepareMainScreen(): void {
  resetMainState();
  watchMissingReports();
  watchGatewayDay();
  restoreViewedOwner();
}

async function openFreshDeviceList(): Promise<void> {
  treeIsFresh();
  try {
    await whileCovered(loadDeviceList());
  } catch {
    void hideSplash();
    return endSession('tellFailedList');
  }
  session.set('gTokenFlag', account.value?.gToken === 1 ? '1' : '0');
  resumeTree();
  takeOverOldKeys();
  void saveGIdList(gateways.value.map(({ macaddr }) => macaddr));
  showGateway(gatewayInAddress());
  showDeviceList();
  setTimeout(() => void hideSplash(), gateways.value.length ? 500 : 0);
  const timeless = gateways.value.find((gateway) => zoneOffset(gateway) === undefined);
  if (timeless) requestTimeZone(timeless);
  else if (gateways.value.length) showAppNotes();
  requestFirstImages();
}

/** Whom an invitee or contractor looks at decides what they may command; a reload of the page has forgotten it. */
function restoreViewedOwner(): void {
  if (!isInviteeSession()) return;
  owner.value ??= owners.value.find(({ userId }) => userId === session.get('ownerId'));
  user.value.iam = session.is('iam');
}

/** Without its time zone a gateway has no clock: the server works it out, or asks the user. */
function requestTimeZone(gateway: GatewayRecord): void {
  const timedOut = () => ({ text: Lan.noLocalTime });
  sendSocketCmd('nexoraLocalTime', JSON.stringify(gateway), { about: gateway.macaddr, units: 2, timedOut });
}

function showAppNotes(): void {
  if (newerAppNote.value) void gotoAppStore(newerAppNote.value);
  if (outdatedAppNote.value) okPopUp(Lan.note, outdatedAppNote.value);
}
