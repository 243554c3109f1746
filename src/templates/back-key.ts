import { onIonViewWillEnter, onIonViewWillLeave } from '@ionic/vue';
import { onUnmounted } from 'vue';
import { onBackButton } from '@/phone/app';

/** For a screen with steps of its own: it has the phone's back key as long as it is in view. */
export function useBackKey(handler: () => void): void {
  let giveKeyBack = () => {};
  onIonViewWillEnter(() => void (giveKeyBack = onBackButton('screen', handler)));
  onIonViewWillLeave(() => giveKeyBack());
  onUnmounted(() => giveKeyBack());
}
