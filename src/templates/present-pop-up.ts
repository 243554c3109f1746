import { computed, inject, nextTick, shallowReactive, type Component, type InjectionKey, type Ref } from 'vue';
import { tellOffline } from '@/app/link/guards';
import { overlayText } from '@/app/screen/overlay';
import type { PopUp } from '@/app/screen/pop-ups';
import { onBackButton } from '@/phone/app';
import { popUpPages, questionPages } from './pages';
import { afterSlide, SLIDE } from './slide';

/** A pop-up from the moment it is asked for until it has slid out. */
export interface Layer {
  key: symbol;
  popUp: PopUp;
  /** What a screen reader calls it. */
  name?: string;
  /** Its component, once the code is there. */
  content?: Component;
  /** Whether it has slid in. */
  hasSlidIn: boolean;
  /** Whether it slides out: what it has drawn is then only a picture. */
  isClosed: boolean;
  whenGone: (() => void)[];
}

/** Newest last. Only the newest takes taps, keys and the focus, and as long as there is any, the page takes none. */
export const layers = shallowReactive<Layer[]>([]);

/**
 * Whether screen readers find nothing on the page: only once a pop-up has its content. By then it has also taken the
 * focus, and browsers don't hide what still has the focus.
 */
export const isPageHidden = computed(() => layers.some(({ content }) => content));

/** Whether nothing lies over the page. */
export const isPageFree = computed(() => !layers.length && overlayText.value === undefined);

/** Whether nothing lies over the panel around a component, nor over the page. */
export const isPanelFree: InjectionKey<Readonly<Ref<boolean>>> = Symbol();

/** Brings a pop-up into view, and returns a function that takes it away. The back key closes it without a result. */
export function presentPopUp(popUp: PopUp): () => void {
  const layer = shallowReactive<Layer>({ key: Symbol(), popUp, hasSlidIn: false, isClosed: false, whenGone: [] });
  layers.push(layer);
  popUpPages[popUp.page]().then(
    (content) => (layer.content = content),
    () => giveUp(popUp),
  );
  const giveKeyBack = onBackButton('cover', () => {
    if (!questionPages.has(popUp.page)) popUp.close();
  });
  // The pop-up holds the back key until it has slid out: a second press would otherwise act on the page.
  layer.whenGone.push(giveKeyBack);

  return () => {
    layer.isClosed = true;
    setTimeout(() => void remove(layer), layer.content ? SLIDE : 0);
  };
}

export const comeToRest = (layer: Layer): void => void afterSlide(() => (layer.hasSlidIn = !layer.isClosed));

/** Closes a pop-up whose code can't be fetched, and tells the user. */
function giveUp({ page, close }: PopUp): void {
  close();
  if (page !== 'notice') tellOffline();
}

async function remove(layer: Layer): Promise<void> {
  layers.splice(layers.indexOf(layer), 1);
  // After the next tick, what lies below has the focus again.
  await nextTick();
  layer.whenGone.forEach((action) => action());
}

export const layerAround: InjectionKey<Layer> = Symbol();

/** In a pop-up: says what a screen reader calls it. */
export function namePopUp(name?: string): void {
  inject(layerAround)!.name = name;
}

/** In a pop-up: runs when it has slid out. Its components are unmounted earlier, at the moment that it is closed. */
export function whenPopUpIsGone(action: () => void): void {
  inject(layerAround)!.whenGone.push(action);
}
