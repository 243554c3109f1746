import { ref } from 'vue';
import { isNative } from './platform';

/** The push service's name for this phone; empty until the service has answered, and in a browser. */
export const playerId = ref('');

/** Signs the phone up for push notifications, asks the user for them, and clears those still on show. */
export async function registerPush(applicationId: string): Promise<void> {
  if (!isNative) return;
  const { default: OneSignal } = await import('onesignal-cordova-plugin');
  OneSignal.initialize(applicationId);
  const { pushSubscription } = OneSignal.User;
  // At the first start the service gives the name only after it has met the phone.
  pushSubscription.addEventListener('change', ({ current }) => (playerId.value = current.id ?? ''));
  void OneSignal.Notifications.requestPermission();
  OneSignal.Notifications.clearAll();
  playerId.value ||= (await pushSubscription.getIdAsync()) ?? '';
}
