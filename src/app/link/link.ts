import { watch } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { endRefusedSession } from '@/app/session-end';
import { online } from '@/phone/network';
import { echoes } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { attempt } from '@/services/attempt';
import { loadDeviceList } from '@/services/nexora';
import { linked, openLink, renewLink } from '@/services/socket';
import {
  askForTree,
  forgetTreeRequests,
  isAwaited,
  isFromOldList,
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

/** What came in meanwhile: most of it is about gateways that are not known yet. */
const early: (() => void)[] = [];

/** These need no device list, or are one. */
const heardAtOnce: ReadonlySet<ServerEvent> = new Set<ServerEvent>([
  'getAllDevices-res',
  'serverUTCOffset',
  'invalidSocketToken',
  'repeatSignin',
]);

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
    // Whoever has asked for the list puts it on the screen first.
    setTimeout(hearEarly);
  }
  crossing.listedAt = Date.now();
  if (linked.value) renewTree();
}

const hearEarly = (): void => early.splice(0).forEach(attempt);

/** The device list over HTTPS is as new as this moment. */
export const treeIsFresh = (): void => void (freshUntil = Date.now() + STAYS_FRESH);

/** Connects the main screen with the server and hands every message to its handler. */
export function startLink(switchboard: Switchboard): void {
  openLink(Object.keys(switchboard) as ServerEvent[], {
    connected: renewTree,
    refused: ({ type, code }) => {
      if (type === 'UnauthorizedError' || code === 'invalid_token') void endRefusedSession();
    },
    event: (name, message) => {
      const hear = () => dispatch(switchboard, name, message);
      if ((isLoading || early.length) && !heardAtOnce.has(name)) early.push(hear);
      else hear();
    },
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
    askForTree();
    // After a list over HTTPS the user has just been told all that it had to tell.
    if (freshUntil === undefined) news.areDue = true;
  }
  freshUntil = undefined;
}

/** Asks for the whole device list anew, without the user noticing. */
export function requestTree(): void {
  if (isLoading) freshUntil = 0;
  else askForTree();
}

/** The first device list after a connection has news for the user, whichever request brings it. */
const news = mainState(() => ({ areDue: false, areHere: false }));

function noteList(): void {
  crossing.listedAt = Date.now();
  news.areHere = news.areDue;
  news.areDue = false;
}

/** Whether the present device list only puts the records right, so that there is nothing to tell the user again. */
export const isCorrection = (sent: Sent | undefined): boolean => !!sent && !news.areHere;

/** Whether the device list may hold a command's change already: a time-out renews the list, and so does a new link. */
export const isOvertaken = (sent: Sent | undefined): boolean => !!sent && (!!sent.late || isFromOldList(sent));

/** A device list that came this recently may hold what is told only now, in ms. */
const JUST_LISTED = 2000;

/** When the last list came. */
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
  const { userId, device } = (message ?? {}) as { userId?: string; device?: unknown };
  // Without its tree a device list is no answer: the old one stays, and doesn't count as new.
  if (name === 'getAllDevices-res' && !device) return;
  if (!checkUserMatch(userId) && !wasSentAs(userId, name)) return;
  const handle = switchboard[name] as (message: ServerEvents[E], sent?: unknown) => void;
  const sent = takeAnswered(name, message);
  if (sent?.command === 'getAllDevices') noteList();
  // By now another gateway or device may have the place that it names.
  if (sent && echoes[sent.command].places && isOvertaken(sent)) requestTree();
  if (sent) return handle(filledIn(message, sent), sent);
  const fitting = takeOtherValues(name, message);
  // It may be this phone's all the same, and a newer list may hold its change already.
  if (isOvertaken(fitting)) requestTree();
  handle(fitting ? addressed(message, fitting) : message);
}
