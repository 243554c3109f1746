import { modalController } from '@ionic/vue';
import { ref } from 'vue';
import type { PopUp } from '@/app/screen/pop-ups';
import { onBackButton } from '@/phone/app';
import { focusAskingField } from './asking-field';
import { fullPages, noticePages, popUpPages, questionPages } from './pages';

/** A pop-up that was closed counts until it has faded, since it holds the focus for that long. */
export const popUpsInView = ref(0);

/** Brings a pop-up into view, and takes it away when it is closed; the back key closes it without a result. */
export function presentPopUp(popUp: PopUp): void {
  popUpsInView.value++;
  const opened = open(popUp);
  const giveKeyBack = onBackButton('cover', () => {
    if (!questionPages.has(popUp.page)) popUp.close();
  });
  void popUp.closed.then(giveKeyBack);
  void popUp.closed.then(async () => leave(await opened));
}

let left: Promise<unknown> = Promise.resolve();

/** One after the other: of two that go at once Ionic takes neither for the last, and keeps the page from readers. */
function leave(modal: HTMLIonModalElement): void {
  left = left.then(() => modal.dismiss()).then(() => popUpsInView.value--);
}

async function open({ page, props, close }: PopUp): Promise<HTMLIonModalElement> {
  const modal = await modalController.create({
    component: (await popUpPages[page]()) as object as HTMLElement,
    componentProps: { ...props, close },
    cssClass: fullPages.has(page) ? 'bv-page' : ['bv-pop-up', `bv-${noticePages.has(page) ? 'notice' : page}`],
    backdropDismiss: false,
  });
  await modal.present();
  void focusAskingField(modal);
  return modal;
}
