import { watch } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { endRefusedSession } from '@/app/session-end';
import { online } from '@/phone/network';
import { echoes } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { loadDeviceList } from '@/services/account';
import { attempt } from '@/services/attempt';
import { linked, openLink, renewLink } from '@/services/socket';
import { callOff, startTimeOut, type TimeOut } from '@/services/time-outs';
import {
  askForTree,
  doubtLists,
  forgetTreeRequests,
  isAwaited,
  isFromOldList,
  isTreeLoading,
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

/** If HTTPS takes more ms than this, the gateways' clocks are wrong by as much, and the link brings another list. */
const SLOW_LIST = 15_000;

/** Until when the first connection needs no other list. `undefined` after that connection, and if HTTPS has failed. */
let freshUntil: number | undefined;

/** Whether the device list may lack changes, or hold some that will be applied again: the link has to bring another. */
let isListDoubtful = false;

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
  const askedAt = Date.now();
  if (!linked.value) noteFreshTree();
  isListDoubtful = false;
  isTreeLoading.value = true;
  try {
    await loadDeviceList(timeOut);
  } catch (error) {
    freshUntil = undefined;
    isTreeLoading.value = false;
    early.splice(0);
    throw error;
  }
  isListDoubtful ||= Math.abs(Date.now() - askedAt) > SLOW_LIST;
  // Later, so that the caller can first put the list on the screen.
  setTimeout(hearEarly);
}

function hearEarly(): void {
  early.splice(0).forEach(attempt);
  isTreeLoading.value = false;
  // If no connection has come up yet, the first one will decide.
  if (freshUntil === undefined) renewDoubtfulList();
}

/** Says that the device list over HTTPS is new now. */
export const noteFreshTree = (): void => void (freshUntil = Date.now() + STAYS_FRESH);

/** Connects the main screen with the server and hands every message to its handler. */
export function startLink(switchboard: Switchboard): void {
  openLink(Object.keys(switchboard) as ServerEvent[], {
    connected() {
      // A list that soon follows one over HTTPS has nothing new to tell the user.
      news.areDue ||= freshUntil === undefined && !isTreeLoading.value;
      isListDoubtful ||= Date.now() > (freshUntil ?? 0);
      freshUntil = undefined;
      if (!isTreeLoading.value) renewDoubtfulList();
    },
    refused: ({ type, code }) => {
      if (type === 'UnauthorizedError' || code === 'invalid_token') void endRefusedSession();
    },
    event: (name, message) => {
      const hear = () => dispatch(switchboard, name, message);
      if (!isTreeLoading.value || heardAtOnce.has(name)) return hear();
      early.push(hear);
      // Another phone has changed something, which the list may hold already.
      isListDoubtful ||= name.endsWith('-res');
    },
  });
  watch(online, (isOnline) => {
    if (isOnline) renewLink();
  });
}

/** Asks for another device list if the present one may be wrong. */
function renewDoubtfulList(): void {
  if (!isListDoubtful) return;
  isListDoubtful = false;
  forgetTreeRequests();
  askForTree();
}

/** Asks for the whole device list anew, without the user noticing. */
export function fetchTree(): void {
  if (isTreeLoading.value) isListDoubtful = true;
  else askForTree();
}

/** Messages that come in a row, such as those about another phone's batch, are less than so many ms apart. */
const ROW_GAP = 1000;

/** Runs as long as such messages come. */
let row: TimeOut | undefined;

/**
 * The same after a message that may be one of many: a single list tells what the whole row was about. An order that goes
 * by the list doesn't wait for the end of the row, but asks at once.
 */
export function fetchTreeAfterRow(): void {
  doubtLists();
  callOff(row);
  row = startTimeOut(ROW_GAP, fetchTree);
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
  isAwaited('getAllDevices') || Math.abs(Date.now() - lastList.listedAt) < JUST_LISTED;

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
