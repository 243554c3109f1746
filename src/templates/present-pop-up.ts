import { modalController } from '@ionic/vue';
import type { PopUp } from '@/app/pop-ups';
import { fullPages, popUpPages } from './pages';

/** Brings a pop-up into view, and takes it away when it is closed. */
export function presentPopUp(popUp: PopUp): void {
  const opened = open(popUp);
  void popUp.closed.then(async () => (await opened).dismiss());
}

async function open({ page, props, close }: PopUp): Promise<HTMLIonModalElement> {
  const modal = await modalController.create({
    component: (await popUpPages[page]()) as object as HTMLElement,
    componentProps: { ...props, close },
    cssClass: fullPages.has(page) ? 'bv-page' : ['bv-pop-up', `bv-${page}`],
    backdropDismiss: false,
  });
  await modal.present();
  return modal;
}
