import { ref } from 'vue';
import { isNative } from './platform';

/** Whether the phone has a network at all; the server may still be out of reach. */
export const online = ref(navigator.onLine);

export const isOffline = (): boolean => !online.value;

if (isNative) {
  void followPhone();
} else {
  window.addEventListener('online', () => (online.value = true));
  window.addEventListener('offline', () => (online.value = false));
}

/** The type counts, not `connected`: that is false wherever the phone's maker can't be reached. */
async function followPhone(): Promise<void> {
  const { Network } = await import('@capacitor/network');
  await Network.addListener('networkStatusChange', ({ connectionType }) => (online.value = connectionType !== 'none'));
  online.value = (await Network.getStatus()).connectionType !== 'none';
}
