import type { ConnectionStatus, ConnectionType } from '@capacitor/network';
import { ref } from 'vue';
import { inTime } from './in-time';
import { isNative } from './platform';

/** Whether the phone has a network at all; the server may still be out of reach. */
export const online = ref(navigator.onLine);

export const isOffline = (): boolean => !online.value;

/** A phone without a network is asked for one again after so many ms. */
const SECOND_LOOK = 1000;

let tellNetwork = (_isSameAgain: boolean): void => {};

/**
 * Calls when the phone goes over to another network, as from Wi-Fi to the mobile one, or is back on the same one after a
 * moment without any. A browser doesn't tell.
 */
export const onOtherNetwork = (handler: typeof tellNetwork): void => void (tellNetwork = handler);

if (isNative) {
  void followPhone();
} else {
  window.addEventListener('online', () => (online.value = true));
  window.addEventListener('offline', () => (online.value = false));
}

/**
 * The type counts, not `connected`: that is false wherever the phone's maker can't be reached. To an app that wakes, Android
 * may say "none" while it still gives the network back, and tell nothing when it has. So "none" is looked at again.
 */
async function followPhone(): Promise<void> {
  const { Network } = await import('@capacitor/network');
  let type: ConnectionType | undefined;
  /** The last one that was not "none". */
  let network: ConnectionType | undefined;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  function keep({ connectionType }: ConnectionStatus): void {
    const isOther = type !== undefined && connectionType !== type;
    type = connectionType;
    clearTimeout(nextLook);
    if (type === 'none') {
      nextLook = setTimeout(() => void lookAgain(), SECOND_LOOK);
      return;
    }
    online.value = true;
    const isSameAgain = type === network;
    network = type;
    if (isOther) tellNetwork(isSameAgain);
  }

  async function lookAgain(): Promise<void> {
    const status = await inTime(Network.getStatus()).catch(() => undefined);
    // Something else may have been told meanwhile.
    if (type !== 'none') return;
    if (status?.connectionType === 'none') online.value = false;
    // No answer tells nothing new: the phone is asked once more.
    keep(status ?? { connected: false, connectionType: 'none' });
  }

  await Network.addListener('networkStatusChange', keep);
  keep(await Network.getStatus());
}
