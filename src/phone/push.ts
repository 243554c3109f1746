import type {} from 'onesignal-cordova-plugin';
import { ref } from 'vue';
import { isNative } from './platform';

/** The push service's name for this phone; empty until the service has answered, and in a browser. */
export const playerId = ref('');

/** Signs the phone up for push notifications, if the app has an id there, and clears those still on show. */
export async function registerPush(applicationId: string): Promise<void> {
  if (!isNative || !applicationId) return;
  // The phone's web view brings this plugin along, and tells when it is there.
  await new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }));
  const push = window.plugins?.OneSignal;
  if (!push) return;

  push.initialize(applicationId);
  const { pushSubscription } = push.User;
  // At the first start the service gives the name only after it has met the phone.
  pushSubscription.addEventListener('change', ({ current }) => (playerId.value = current.id ?? ''));
  void push.Notifications.requestPermission();
  push.Notifications.clearAll();
  playerId.value ||= (await pushSubscription.getIdAsync()) ?? '';
}
