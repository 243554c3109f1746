import { onErrorCaptured } from 'vue';
import { tellOffline } from '@/app/link/guards';

/**
 * For the root component: tells the user when a step fails because its code can't be fetched. That happens without a
 * network, and in a page that was open while the web server got a new version. Screens, panels and pop-ups tell it
 * themselves, as they also have to close.
 */
export function watchMissingCode(): void {
  const failures = new WeakSet<Error>();
  addEventListener('vite:preloadError', ({ payload }) => failures.add(payload));
  onErrorCaptured((error) => {
    if (failures.has(error)) tellOffline();
  });
}
