import { computed, watch } from 'vue';
import type { RouteLocation } from 'vue-router';
import { commandOverrides, TimeOutPeriod } from '@/app/link/commands';
import { loadTree, startLink } from '@/app/link/link';
import type { Switchboard } from '@/app/link/switchboard';
import { whileCovered } from '@/app/screen/overlay';
import { showDeviceList } from '@/app/screen/panels';
import type { Route } from '@/app/screen/routes';
import { takeSignedOutMark } from '@/app/session-end';
import { resumeTree } from '@/devices/list/device-tree';
import { prepareMainScreen } from '@/devices/list/main-screen';
import { goToGateway } from '@/devices/list/shown-gateway';
import { discoverGateways, foundGateways } from '@/local/link/found-gateways';
import { foundLocalGateway, localGateway, startLocalAccess } from '@/local/link/gateway';
import { watchDirectWaterings } from '@/local/plans/direct-plans';
import { followGateway } from '@/local/plans/follow-gateway';
import { followServer } from '@/local/plans/follow-server';
import { takeOverPlans } from '@/local/plans/plan-actions';
import { localCommandOverrides } from '@/local/server/command-overrides';
import { takeOverHistory } from '@/local/server/history';
import { change } from '@/protocol/change';
import { isSignedIn } from '@/services/session';
import { layLocalLimits, setLocalAbilities, setLocalFirmware } from './values';

/** The page for the home network has two screens, and neither needs a session. */
export const localRoutes = {
  home: { path: '/', isRoot: true },
  main: { path: '/local-get-gateways/:position', isRoot: true },
} satisfies Record<string, Route>;

/**
 * For the router: true lets a screen open, and a path leads there instead. The main screen has nothing to show until a
 * gateway has been read.
 */
export const mayOpenRoute = (to: RouteLocation): true | string => to.name !== 'main' || !!localGateway.value || '/';

/** Gives the app's features the values and the ways of this page; once, before its first screen. */
export function setUpLocalAccess(): void {
  setLocalAbilities();
  setLocalFirmware();
  takeOverHistory();
  change(commandOverrides, localCommandOverrides);
  takeOverPlans();
  // A sign-out leaves a mark and loads this page anew. The mark would keep the app from signing in at its next start.
  takeSignedOutMark();
  void discoverGateways();
}

/**
 * Reads what the server knows, then a gateway. Returns the address to go on to; if there is none, the user has read
 * why.
 */
export async function enterLocalAccess(): Promise<string | undefined> {
  if (isSignedIn()) await whileCovered(loadTree(TimeOutPeriod)).then(resumeTree, () => {});
  layLocalLimits();
  return (await startLocalAccess()) ? address.value : undefined;
}

/** Builds the main screen for the gateway that has been read. */
export function openLocalScreen(switchboard: Switchboard): void {
  prepareMainScreen();
  watchDirectWaterings();
  followGateway();
  followServer();
  if (isSignedIn()) startLink(switchboard);
  goToGateway(localGateway.value?.macaddr);
  showDeviceList();
  // The router must not notice that the address names another gateway: it would open a new page.
  watch(address, (changed) => history.replaceState(history.state, '', `#${changed}`));
}

/** The address names the gateway by its place among those that were found. */
const address = computed(() => {
  const position = foundGateways.value.findIndex(
    (found) => found.announcement === foundLocalGateway.value?.announcement,
  );
  return localRoutes.main.path.replace(':position', String(position));
});
