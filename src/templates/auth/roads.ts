import { useIonRouter } from '@ionic/vue';
import { reloadAt } from '@/app/session-end';
import type { Address } from '@/auth/sign-in';
import { account } from '@/services/nexora';

/** The ways between the screens before the main one. */
export function useRoads() {
  const router = useIonRouter();
  return {
    open: (address: Address): void => router.push(address),

    /** Goes back to the screen before, if it is this one. */
    backTo: (address: Address): void => {
      const { back } = history.state as { back?: string };
      if (back === address && router.canGoBack()) router.back();
      else router.navigate(address, 'back', 'replace');
    },

    /** Signed in: there is no way back to the screen that did it. */
    enter: (address: Address): void => {
      // This page has already shown somebody's gateways: nothing of them may stay.
      if (account.value) reloadAt(address);
      else router.navigate(address, 'root', 'replace');
    },
  };
}
