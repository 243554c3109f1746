import { useIonRouter } from '@ionic/vue';
import type { Address } from '@/auth/sign-in';

/** The ways between the screens before the main one. */
export function useRoads() {
  const router = useIonRouter();
  return {
    open: (address: Address): void => router.push(address),

    /** Goes back to the screen before, if it is this one. */
    backTo: (address: Address): void => {
      const { back } = history.state as { back?: string };
      if (back === address) router.back();
      else router.navigate(address, 'back', 'replace');
    },

    /** Signed in: there is no way back to the screen that did it. */
    enter: (address: Address): void => router.replace(address),
  };
}
