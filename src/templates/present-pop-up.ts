import { modalController } from '@ionic/vue';
import { isVNode, ref, type VNode } from 'vue';
import { showOffline } from '@/app/link/guards';
import type { PopUp } from '@/app/screen/pop-ups';
import { onBackButton } from '@/phone/app';
import { focusAskingField } from './asking-field';
import { fullPages, noticePages, popUpPages, questionPages } from './pages';

/** A pop-up that was closed counts until it has faded, since it holds the focus for that long. */
export const popUpsInView = ref(0);

/** What there is of a pop-up so far. */
interface View {
  modal?: HTMLIonModalElement;
  content?: VNode;
  isClosed?: boolean;
}

/** Brings a pop-up into view, and returns what takes it away; the back key closes it without a result. */
export function presentPopUp(popUp: PopUp): () => void {
  popUpsInView.value++;
  const view: View = {};
  const freePage = shieldPage();
  const opened = open(popUp, view, freePage).catch(() => giveUp(popUp));
  const giveKeyBack = onBackButton('cover', () => {
    if (!questionPages.has(popUp.page)) popUp.close();
  });

  return () => {
    view.isClosed = true;
    freePage();
    giveKeyBack();
    deaden(view);
    void opened.then(() => leave(view));
  };
}

async function open({ page, props, close }: PopUp, view: View, onDrawn: () => void): Promise<void> {
  const component = (await popUpPages[page]()) as object as HTMLElement;
  const modal = await modalController.create({
    component,
    componentProps: { ...props, close, onVnodeMounted: (content: VNode) => (view.content = content) },
    cssClass: fullPages.has(page) ? 'bv-page' : ['bv-pop-up', `bv-${noticePages.has(page) ? 'notice' : page}`],
    backdropDismiss: false,
  });
  if (view.isClosed) return modal.remove();
  view.modal = modal;
  modal.addEventListener('ionModalWillPresent', onDrawn);
  await modal.present();
  // Ionic wakes whatever it has presented.
  if (view.isClosed) deaden(view);
  else void focusAskingField(modal);
}

/** Its code couldn't be fetched. */
function giveUp({ page, close }: PopUp): void {
  close();
  if (page !== 'notice') showOffline();
}

/** Stops fingers, and the clicks that keys and screen readers make, until the returned function is called. */
function shieldPage(): () => void {
  const shield = document.body.appendChild(document.createElement('div'));
  shield.className = 'bv-shield';
  const swallow = (event: Event): void => {
    if (!event.isTrusted) return;
    event.stopPropagation();
    event.preventDefault();
  };
  addEventListener('click', swallow, true);
  return () => {
    shield.remove();
    removeEventListener('click', swallow, true);
  };
}

/** What slides out is only a picture of the pop-up. */
function deaden({ modal, content }: View): void {
  modal?.setAttribute('inert', '');
  modal?.setAttribute('aria-hidden', 'true');
  stopRendering(content);
}

function stopRendering(node: unknown): void {
  if (!isVNode(node)) return;
  node.component?.effect.stop();
  [node.component?.subTree ?? node.children].flat().forEach(stopRendering);
}

let left: Promise<unknown> = Promise.resolve();

/** One after the other: of two that go at once Ionic takes neither for the last, and keeps the page from readers. */
function leave({ modal }: View): void {
  left = left.then(() => modal?.dismiss()).then(() => popUpsInView.value--);
}
