import type {} from 'onesignal-cordova-plugin';
import { ref, watch } from 'vue';
import { remember } from './memory';
import { isNative } from './platform';

const NAME_KEY = 'playerId';

/**
 * If the phone has its name already, the push service starts so many ms later. While it starts, no other service of an
 * Android phone answers.
 */
const HEAD_START = 5000;

/**
 * So many ms after the start of the app, the name of a new phone is no longer awaited. The service needs five seconds
 * or more for it.
 */
const NAMED_BY = 10_000;

/** The push service's name for this phone; empty until the service has given one, and in a browser. */
export const playerId = ref(localStorage.getItem(NAME_KEY) ?? '');

/** Whether the service is starting or has started, so that a new phone will get its name. */
let isNameDue = false;

/** Signs the phone up for push notifications, if the app has an id there, and clears those still on show. */
export async function registerPush(applicationId: string): Promise<void> {
  if (!isNative || !applicationId) return;
  isNameDue = true;
  if (playerId.value) await new Promise((resolve) => setTimeout(resolve, HEAD_START));
  // The phone's web view loads this plugin, and reports when it is ready.
  await new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }));
  const push = window.plugins?.OneSignal;
  isNameDue = !!push;
  if (!push) return;

  push.initialize(applicationId);
  const { pushSubscription } = push.User;
  // At the first start the name comes later, when the service has registered the phone.
  pushSubscription.addEventListener('change', ({ current }) => keepName(current.id));
  void push.Notifications.requestPermission();
  push.Notifications.clearAll();
  keepName(await pushSubscription.getIdAsync());
}

/** Waits until a new phone has its name, for a few seconds at most, and not at all if none will come. */
export function untilNamed(): Promise<void> {
  return new Promise((resolve) => {
    if (playerId.value || !isNameDue) return resolve();
    watch(playerId, () => resolve(), { once: true });
    setTimeout(resolve, NAMED_BY - performance.now());
  });
}

/** Keeps the name, also for the next start of the app. */
function keepName(name: string | null | undefined): void {
  if (!name) return;
  playerId.value = name;
  remember(NAME_KEY, name);
}
