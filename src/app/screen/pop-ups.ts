import { markRaw, shallowReactive } from 'vue';
import { Lan } from '@/services/texts';

/**
 * Text with markup. Only `joinText` makes it. An answer of the server may hold any object in place of a text, but
 * never one of this class.
 */
class OwnMarkup {
  /** Without this line, the type check would take any object with a text `markup`. */
  declare protected readonly isOwn: true;

  constructor(readonly markup: string) {}
}

/** Text for a pop-up. Plain text is shown as it is, whatever it holds; markup comes only from `joinText`. */
export type PopUpText = string | OwnMarkup;

export const isMarkup = (text: PopUpText): text is OwnMarkup => text instanceof OwnMarkup;

/** The props of each pop-up's component; `close` takes the result. `src/pop-ups.ts` adds those of the features. */
export interface PopUps {
  notice: NoticeProps;
}

export type PopUpPage = keyof PopUps;

/** Something that stands over the screen until it is closed. */
export interface PopUp<Result = unknown> {
  page: PopUpPage;
  /** The props of its component, besides `close`. */
  props: Record<string, unknown>;
  /** The gateway or device that the pop-up is for. It closes when that one leaves the account. */
  about?: string;
  /** Closes it; the result reaches whoever waits for `closed`. */
  close: (result?: unknown) => void;
  closed: Promise<Result | undefined>;
}

export interface NoticeProps {
  title: string;
  subtitle?: string;
  text: PopUpText;
  tone: 'error' | 'plain';
  buttons: NoticeButton[];
  close: (result?: unknown) => void;
}

export interface NoticeButton {
  text: string;
  result?: unknown;
  /** The button that does what the notice asks about. */
  confirm?: boolean;
  /** The button removes something for good. */
  danger?: boolean;
}

/** The pop-ups on screen, newest last. */
export const popUps = shallowReactive<PopUp[]>([]);

let present: (popUp: PopUp) => () => void = () => () => {};

/** Sets how pop-ups are shown. The function that `presenter` returns is called when the pop-up closes. */
export const presentWith = (presenter: typeof present): void => void (present = presenter);

type ResultOf<Page extends PopUpPage> = Parameters<PopUps[Page]['close']>[0];
type PropsOf<Page extends PopUpPage> = Omit<PopUps[Page], 'close'> & { close?: never };
/** A pop-up that needs no props opens without. */
type Opening<Props> = object extends Props ? [props?: Props, about?: string] : [props: Props, about?: string];

export function openPopUp<Page extends PopUpPage>(
  page: Page,
  ...[props, about]: Opening<PropsOf<Page>>
): PopUp<ResultOf<Page>> {
  let settle: (result: unknown) => void;
  const closed = new Promise<unknown>((resolve) => (settle = resolve));
  const popUp: PopUp = markRaw({ page, props: { ...props }, about, closed, close });
  popUps.push(popUp);
  const takeAway = present(popUp);
  return popUp;

  function close(result?: unknown): void {
    const index = popUps.indexOf(popUp);
    settle(result);
    if (index < 0) return;
    popUps.splice(index, 1);
    takeAway();
  }
}

export const closePopUps = (page: PopUpPage): void =>
  popUps.filter((popUp) => popUp.page === page).forEach((popUp) => popUp.close());

/** A failure or a warning. */
export const errorPopUp = (title: string, text: PopUpText): PopUp => notice({ title, text, tone: 'error' });

/** A success or an information. */
export const okPopUp = (title: string, text: PopUpText): PopUp => notice({ title, text, tone: 'plain' });

/** Asks a question. Everything but the confirm button counts as no. */
export async function ask(
  title: string,
  text: PopUpText,
  yes = Lan.yes,
  no = Lan.no,
  danger = false,
): Promise<boolean> {
  const buttons = [{ text: no }, { text: yes, result: true, confirm: true, danger }];
  return (await notice({ title, text, tone: 'plain', buttons }).closed) === true;
}

/** Asks before something is taken away. */
export const askToRemove = (title: string, text: PopUpText): Promise<boolean> =>
  ask(title, text, Lan.yes, Lan.no, true);

/**
 * A notice with one or two buttons. When the user closes a notice with one button, others that say the same close, too.
 * When the caller closes it they stay, as they may have other reasons.
 */
export function notice({
  buttons = [{ text: Lan.close }],
  ...props
}: Omit<NoticeProps, 'buttons' | 'close'> & Partial<Pick<NoticeProps, 'buttons'>>): PopUp {
  const popUp = openPopUp('notice', { ...props, buttons });
  let isTakenBack = false;
  void popUp.closed.then(() => {
    // The list of gateways hides the device list, where the user may now want to see what the notice was about.
    closePopUps('gateway-list');
    const isRead = !isTakenBack && buttons.length === 1;
    if (isRead) for (const other of popUps.filter((one) => saysTheSame(one, popUp))) other.close();
  });
  return {
    ...popUp,
    close(result) {
      isTakenBack = true;
      popUp.close(result);
    },
  };
}

const saysTheSame = (one: PopUp, other: PopUp): boolean =>
  one.page === other.page && JSON.stringify(one.props) === JSON.stringify(other.props);

export const explainFailSafeTime = (): PopUp => okPopUp(Lan.infoTitle, Lan.fsInfo);

/**
 * Texts of the tables joined around names: the tables' markup stays markup, a name stays text. Whatever doesn't come from
 * the tables or the code, such as a name, a scanned ID or the server's words, must be passed as a name. Only the server's
 * note of a newer app may bring markup, too.
 */
export const joinText = (...pieces: (string | { name: string })[]): PopUpText =>
  new OwnMarkup(pieces.map((piece) => (typeof piece === 'string' ? piece : escapeMarkup(piece.name))).join(''));

const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
