import type { ConnectionStatus, ConnectionType } from '@capacitor/network';
import { ref } from 'vue';
import { inTime } from './in-time';
import { isNative } from './platform';

/**
 * Whether the phone has a network at all; the server may still be out of reach. A browser may have none and yet reach
 * the server, if that runs on the same computer. At the start it has just done so: the page comes from there.
 */
export const online = ref(!isNative || navigator.onLine);

export const isOffline = (): boolean => !online.value;

/** If the phone has no network, it is asked again after so many ms. */
const SECOND_LOOK = 1000;

let handleOtherNetwork = (_isSameAgain: boolean): void => {};

/**
 * Calls `handler` when the phone changes to another network, as from Wi-Fi to the mobile one, or is back on the same
 * one after a moment without any. A browser doesn't report that.
 */
export const onOtherNetwork = (handler: typeof handleOtherNetwork): void => void (handleOtherNetwork = handler);

if (isNative) {
  void followPhone();
} else {
  window.addEventListener('online', () => (online.value = true));
  window.addEventListener('offline', () => {
    online.value = false;
    void findServer();
  });
}

/** Asks the server of the page for an answer: one on the same computer needs no network. */
async function findServer(): Promise<void> {
  const answer = await fetch(location.href, { method: 'HEAD', cache: 'no-store' }).catch(() => undefined);
  if (answer) online.value = true;
}

/**
 * The type of the network counts, not `connected`: that is false wherever the phone's maker can't be reached. When the
 * app wakes up, Android may report "none" too early, and not report the network that follows. So after "none" the phone
 * is asked again.
 */
async function followPhone(): Promise<void> {
  const { Network } = await import('@capacitor/network');
  let type: ConnectionType | undefined;
  /** The last type that was not "none". */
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
    if (isOther) handleOtherNetwork(isSameAgain);
  }

  async function lookAgain(): Promise<void> {
    const status = await inTime(Network.getStatus()).catch(() => undefined);
    // The phone may have reported a network meanwhile.
    if (type !== 'none') return;
    if (status?.connectionType === 'none') online.value = false;
    // Without an answer nothing has changed: the phone is asked once more.
    keep(status ?? { connected: false, connectionType: 'none' });
  }

  await Network.addListener('networkStatusChange', keep);
  keep(await Network.getStatus());
}
