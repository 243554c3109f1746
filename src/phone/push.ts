import type {} from 'onesignal-cordova-plugin';
import { ref, watch } from 'vue';
import { remember } from './memory';
import { isNative } from './platform';

const NAME_KEY = 'playerId';

/** Milliseconds that the phone's other services have for themselves: on Android none of them answers while this one starts. */
const HEAD_START = 5000;

/** Milliseconds after the start of the app within which a new phone should have its name. It takes five seconds or more. */
const NAMED_BY = 10_000;

/** The push service's name for this phone; empty until the service has given one, and in a browser. */
export const playerId = ref(localStorage.getItem(NAME_KEY) ?? '');

let isStarted = false;

/** Signs the phone up for push notifications, if the app has an id there, and clears those still on show. */
export async function registerPush(applicationId: string): Promise<void> {
  if (!isNative || !applicationId) return;
  if (playerId.value) await new Promise((resolve) => setTimeout(resolve, HEAD_START));
  // The phone's web view brings this plugin along, and tells when it is there.
  await new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }));
  const push = window.plugins?.OneSignal;
  if (!push) return;

  isStarted = true;
  push.initialize(applicationId);
  const { pushSubscription } = push.User;
  // At the first start the service gives the name only after it has met the phone.
  pushSubscription.addEventListener('change', ({ current }) => keepName(current.id));
  void push.Notifications.requestPermission();
  push.Notifications.clearAll();
  keepName(await pushSubscription.getIdAsync());
}

/** Waits until a new phone has its name, though not for long; not at all where no name will come. */
export function untilNamed(): Promise<void> {
  return new Promise((resolve) => {
    if (playerId.value || !isStarted) return resolve();
    watch(playerId, () => resolve(), { once: true });
    setTimeout(resolve, NAMED_BY - performance.now());
  });
}

/** The next start of the app begins with the name. */
function keepName(name: string | null | undefined): void {
  if (!name) return;
  playerId.value = name;
  remember(NAME_KEY, name);
}
