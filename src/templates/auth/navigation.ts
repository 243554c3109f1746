import { useIonRouter } from '@ionic/vue';
import { reloadAt } from '@/app/session-end';
import type { Address } from '@/auth/sign-in';
import { account } from '@/services/account';

/** The ways between the screens before the main one. */
export function useNavigation() {
  const router = useIonRouter();
  return {
    open: (address: Address): void => router.push(address),

    /** Goes back if the screen before has this address; otherwise opens that screen in place of the present one. */
    backTo: (address: Address): void => {
      const { back } = history.state as { back?: string };
      if (back === address && router.canGoBack()) router.back();
      else router.navigate(address, 'back', 'replace');
    },

    /** Opens the first screen after the sign-in. No way leads back from there to the screen that signed in. */
    enter: (address: Address): void => {
      // This page has already shown somebody's gateways: nothing of them may stay.
      if (account.value) reloadAt(address);
      else router.navigate(address, 'root', 'replace');
    },
  };
}
