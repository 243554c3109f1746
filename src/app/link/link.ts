import { watch } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { endRefusedSession } from '@/app/session-end';
import { online } from '@/phone/network';
import { echoes } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { loadDeviceList } from '@/services/account';
import { attempt } from '@/services/attempt';
import { linked, openLink, renewLink } from '@/services/socket';
import {
  askForTree,
  forgetTreeRequests,
  isAwaited,
  isFromOldList,
  takeAnswered,
  takeInexactlyAnswered,
  wasSentAs,
  type Sent,
} from './commands';
import { isForThisAccount } from './guards';
import { addressed, filledIn } from './own-answers';
import type { Switchboard } from './switchboard';

/** For so many ms after its request, a device list over HTTPS counts as new: a link that comes up asks for no other. */
const STAYS_FRESH = 5000;

/** Whether the device list is on its way over HTTPS. */
let isLoading = false;

/** Until when the list over HTTPS counts as new. `undefined` if HTTPS brought none, and after the first connection. */
let freshUntil: number | undefined;

/** Whether changes may be missing in the device list that HTTPS brings, so that the link has to bring another one. */
let hasMissedChanges = false;

/** Messages that came in while the list was on its way. They wait, as most are about gateways that aren't known yet. */
const early: (() => void)[] = [];

/** Events that needn't wait for the device list. */
const heardAtOnce: ReadonlySet<ServerEvent> = new Set<ServerEvent>([
  'getAllDevices-res',
  'serverUTCOffset',
  'invalidSocketToken',
  'repeatSignin',
]);

/** Loads the device list over HTTPS; the caller deals with a failure. Meanwhile the link doesn't ask for a list. */
export async function loadTree(timeOut?: number): Promise<void> {
  noteFreshTree();
  hasMissedChanges = false;
  isLoading = true;
  try {
    await loadDeviceList(timeOut);
  } catch (error) {
    freshUntil = undefined;
    throw error;
  } finally {
    isLoading = false;
    // Later, so that the caller can first put the list on the screen.
    setTimeout(hearEarly);
  }
  if (linked.value) fetchMissedChanges();
}

/** Whether the present message came in before the list over HTTPS, which may hold its change already. */
let isHearingEarly = false;

function hearEarly(): void {
  isHearingEarly = true;
  early.splice(0).forEach(attempt);
  isHearingEarly = false;
}

/** Says that the device list over HTTPS is new now. */
export const noteFreshTree = (): void => void (freshUntil = Date.now() + STAYS_FRESH);

/** Connects the main screen with the server and hands every message to its handler. */
export function startLink(switchboard: Switchboard): void {
  openLink(Object.keys(switchboard) as ServerEvent[], {
    connected() {
      hasMissedChanges ||= Date.now() > (freshUntil ?? 0);
      fetchMissedChanges();
    },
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

/** Asks for the device list if messages may have been missed while the link was down. */
function fetchMissedChanges(): void {
  if (isLoading) return;
  if (hasMissedChanges) {
    forgetTreeRequests();
    askForTree();
    // A list that soon follows one over HTTPS has nothing new to tell the user.
    if (freshUntil === undefined) news.areDue = true;
  }
  hasMissedChanges = false;
  freshUntil = undefined;
}

/** Asks for the whole device list anew, without the user noticing. */
export function fetchTree(): void {
  if (isLoading) hasMissedChanges = true;
  else askForTree();
}

/** The first device list after a connection has news for the user, whichever request brings it. */
const news = mainState(() => ({ areDue: false, areHere: false }));

function noteList(): void {
  lastList.listedAt = Date.now();
  news.areHere = news.areDue;
  news.areDue = false;
}

/** Whether the present device list only corrects the records, and has nothing new to tell the user. */
export const isCorrection = (sent: Sent | undefined): boolean => !!sent && !news.areHere;

/** Whether the device list may hold a command's change already: a time-out renews the list, and so does a new link. */
export const isOvertaken = (sent: Sent | undefined): boolean => !!sent && (!!sent.late || isFromOldList(sent));

/** A device list that came less than so many ms ago may already hold a change that is reported only now. */
const JUST_LISTED = 2000;

/** When the link last brought a list. */
const lastList = mainState(() => ({ listedAt: 0 }));

/** Whether a list and another phone's change may have crossed: the records may hold the change twice, or not at all. */
const mayHaveCrossed = (): boolean =>
  isHearingEarly || isAwaited('getAllDevices') || Math.abs(Date.now() - lastList.listedAt) < JUST_LISTED;

/** Inserts, removes or reorders as an answer says. If the records may already hold that change, a new list decides. */
export function changeByPosition(sent: Sent | undefined, change: () => void): void {
  if (isOvertaken(sent)) return fetchTree();
  const isInDoubt = !sent && mayHaveCrossed();
  change();
  if (isInDoubt) fetchTree();
}

/** Hands a message to its handler: an own answer with its gaps filled in, and together with what was sent. */
export function dispatch<E extends ServerEvent>(switchboard: Switchboard, name: E, message: ServerEvents[E]): void {
  const { userId, device } = (message ?? {}) as { userId?: string; device?: unknown };
  // An answer without the device list itself doesn't count: the request is still awaited, and the old list stays.
  if (name === 'getAllDevices-res' && !device) return;
  if (!isForThisAccount(userId) && !wasSentAs(userId, name)) return;
  const handle = switchboard[name] as (message: ServerEvents[E], sent?: unknown) => void;
  const sent = takeAnswered(name, message);
  if (sent?.command === 'getAllDevices') noteList();
  // Another gateway or device may by now have the place that the answer names: a new list puts that right.
  if (sent && echoes[sent.command].places && isOvertaken(sent)) fetchTree();
  if (sent) return handle(filledIn(message, sent), sent);
  const fitting = takeInexactlyAnswered(name, message);
  // If the message answers this phone's command, the records may already contain the change: a new list decides.
  if (isOvertaken(fitting)) fetchTree();
  handle(fitting ? addressed(message, fitting) : message);
}
