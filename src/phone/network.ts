import type { ConnectionStatus, ConnectionType } from '@capacitor/network';
import { ref } from 'vue';
import { isNative } from './platform';

/** Whether the phone has a network at all; the server may still be out of reach. */
export const online = ref(navigator.onLine);

export const isOffline = (): boolean => !online.value;

let tellOtherNetwork = (): void => {};

/** Calls when the phone goes over to another network, as from Wi-Fi to the mobile one. A browser doesn't tell. */
export const onOtherNetwork = (handler: () => void): void => void (tellOtherNetwork = handler);

if (isNative) {
  void followPhone();
} else {
  window.addEventListener('online', () => (online.value = true));
  window.addEventListener('offline', () => (online.value = false));
}

/** The type counts, not `connected`: that is false wherever the phone's maker can't be reached. */
async function followPhone(): Promise<void> {
  const { Network } = await import('@capacitor/network');
  let type: ConnectionType | undefined;
  const keep = (status: ConnectionStatus): void => {
    const isOther = type !== undefined && status.connectionType !== type;
    type = status.connectionType;
    online.value = type !== 'none';
    if (isOther && online.value) tellOtherNetwork();
  };
  await Network.addListener('networkStatusChange', keep);
  keep(await Network.getStatus());
}
