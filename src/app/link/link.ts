import { watch } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { endRefusedSession } from '@/app/session-end';
import { online } from '@/phone/network';
import { echoes } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { account, loadDeviceList } from '@/services/nexora';
import { linked, openLink, renewLink } from '@/services/socket';
import {
  askForTree,
  forgetTreeRequests,
  isAwaited,
  takeAnswered,
  takeOtherValues,
  wasSentAs,
  type Sent,
} from './commands';
import { checkUserMatch } from './guards';
import { addressed, filledIn } from './own-answers';
import type { Switchboard } from './switchboard';

/** For how long after its request the device list over HTTPS saves the first connection another one. */
const STAYS_FRESH = 5000;

/** HTTPS is about to bring the device list. */
let isLoading = false;

/** Until when that one needs no newer; nothing where HTTPS has brought none, and once the link has been up. */
let freshUntil: number | undefined;

/** The request for the device list that followed the last connection. */
let afterConnecting: Sent | undefined;

/** Loads the device list over HTTPS; a failure is the caller's. The link asks for none meanwhile: it might come first. */
export async function loadTree(timeOut?: number): Promise<void> {
  treeIsFresh();
  isLoading = true;
  try {
    await loadDeviceList(timeOut);
  } catch (error) {
    freshUntil = undefined;
    throw error;
  } finally {
    isLoading = false;
  }
  if (linked.value) renewTree();
}

/** The device list over HTTPS is as new as this moment. */
export const treeIsFresh = (): void => void (freshUntil = Date.now() + STAYS_FRESH);

/** Connects the main screen with the server and hands every message to its handler. */
export function startLink(switchboard: Switchboard): void {
  openLink(Object.keys(switchboard) as ServerEvent[], {
    connected: renewTree,
    refused: ({ type, code }) => {
      if (type === 'UnauthorizedError' || code === 'invalid_token') void endRefusedSession();
    },
    event: (name, message) => dispatch(switchboard, name, message),
  });
  watch(online, (isOnline) => {
    if (isOnline) renewLink();
  });
}

/** Whatever was missed while the link was down comes with the whole device list. */
function renewTree(): void {
  if (isLoading) return;
  if (Date.now() > (freshUntil ?? 0)) {
    forgetTreeRequests();
    const sent = askForTree();
    // Else the user has just been told all that the list over HTTPS had to tell.
    if (freshUntil === undefined) afterConnecting = sent;
  }
  freshUntil = undefined;
}

/** Asks for the whole device list anew, without the user noticing. */
export function requestTree(): void {
  if (isLoading) freshUntil = 0;
  else askForTree();
}

/** Whether a device list only puts the records right, so that there is nothing to tell the user again. */
export const isCorrection = (sent: Sent | undefined): boolean => !!sent && sent !== afterConnecting;

/** Whether the device list may hold a command's change already: a time-out renews the list, and so does a new link. */
export const isOvertaken = (sent: Sent | undefined): boolean => !!sent && (!!sent.late || sent.list !== account.value);

/** A device list that came this recently may hold what is told only now, in ms. */
const JUST_LISTED = 2000;

/** When the link last brought a list. */
const crossing = mainState(() => ({ listedAt: 0 }));

/** Whether a list and another phone's change may have crossed, so that the records hold the change twice, or not at all. */
const mayHaveCrossed = (): boolean =>
  isAwaited('getAllDevices') || Math.abs(Date.now() - crossing.listedAt) < JUST_LISTED;

/** Inserts, removes or reorders as an answer says; where that might happen a second time, the server's list decides. */
export function changeByPosition(sent: Sent | undefined, change: () => void): void {
  if (isOvertaken(sent)) return requestTree();
  const isInDoubt = !sent && mayHaveCrossed();
  change();
  if (isInDoubt) requestTree();
}

/** Hands a message to its handler: an own answer with its gaps filled in, and together with what was sent. */
export function dispatch<E extends ServerEvent>(switchboard: Switchboard, name: E, message: ServerEvents[E]): void {
  const { userId } = (message ?? {}) as { userId?: string };
  if (!checkUserMatch(userId) && !wasSentAs(userId, name)) return;
  const handle = switchboard[name] as (message: ServerEvents[E], sent?: unknown) => void;
  const sent = takeAnswered(name, message);
  if (sent?.command === 'getAllDevices') crossing.listedAt = Date.now();
  // By now another gateway or device may have the place that it names.
  if (sent && echoes[sent.command].places && isOvertaken(sent)) requestTree();
  if (sent) return handle(filledIn(message, sent), sent);
  const fitting = takeOtherValues(name, message);
  // It may be this phone's all the same, and a newer list may hold its change already.
  if (isOvertaken(fitting)) requestTree();
  handle(fitting ? addressed(message, fitting) : message);
}
