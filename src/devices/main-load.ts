import { startLink, treeIsFresh } from '@/app/link';
import { resetMainState } from '@/app/main-state';
import { whileCovered } from '@/app/overlay';
import { showDeviceList } from '@/app/panels';
import { serverEvents } from '@/app/server-events';
import { reloadAtHome } from '@/app/session-end';
import { shown } from '@/app/shown';
import { account, gateways, loadDeviceList } from '@/services/nexora';
import { clearSignIn } from '@/services/session';

/** Builds the main screen: from the device list that is there, or from a fresh one of the server. */
export async function openMainScreen(): Promise<void> {
  resetMainState();
  startLink(serverEvents);
  if (!account.value) await fetchDeviceList();
  shown.gateway = gateways.value[0]?.macaddr ?? '';
  showDeviceList();
}

async function fetchDeviceList(): Promise<void> {
  treeIsFresh();
  try {
    await whileCovered(loadDeviceList());
  } catch {
    clearSignIn();
    reloadAtHome();
  }
}
