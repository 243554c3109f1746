import { watch } from 'vue';
import { endRefusedSession } from '@/app/session-end';
import { online } from '@/phone/network';
import { echoes } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { account } from '@/services/nexora';
import { openLink, renewLink } from '@/services/socket';
import { askForTree, takeAnswered, takeOtherValues, wasSentAs, type Sent } from './commands';
import { checkUserMatch } from './guards';
import { addressed, filledIn } from './own-answers';
import type { Switchboard } from './switchboard';

/** For how long the first connection needs no other device list than the one over HTTPS. */
const STAYS_FRESH = 5000;

/** When HTTPS was asked for the device list; 0 if that failed, and once the link has been up. */
let askedOverHttps = 0;

/** The request for the device list that followed the last connection. */
let afterConnecting: Sent | undefined;

/** The device list is being asked for over HTTPS. */
export const treeIsFresh = (): void => void (askedOverHttps = Date.now());

/** HTTPS has not brought it: the first connection asks. */
export const treeIsMissing = (): void => void (askedOverHttps = 0);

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
  if (Date.now() - askedOverHttps > STAYS_FRESH) {
    const sent = askForTree();
    // After a first connection that took long, the user has just been told all that the list over HTTPS had to tell.
    if (!askedOverHttps) afterConnecting = sent;
  }
  askedOverHttps = 0;
}

/** Asks for the whole device list anew, without the user noticing. */
export const requestTree = (): void => void askForTree();

/** Whether a device list only puts the records right, so that there is nothing to tell the user again. */
export const isCorrection = (sent: Sent | undefined): boolean => !!sent && sent !== afterConnecting;

/** Whether the device list may hold a command's change already: a time-out renews the list, and so does a new link. */
export const isOvertaken = (sent: Sent | undefined): boolean => !!sent && (!!sent.late || sent.list !== account.value);

/** Inserts, removes or reorders as an answer says; where that might happen a second time, the server's list decides. */
export function changeByPosition(sent: Sent | undefined, change: () => void): void {
  if (isOvertaken(sent)) requestTree();
  else change();
}

/** Hands a message to its handler: an own answer with its gaps filled in, and together with what was sent. */
export function dispatch<E extends ServerEvent>(switchboard: Switchboard, name: E, message: ServerEvents[E]): void {
  const { userId } = (message ?? {}) as { userId?: string };
  if (!checkUserMatch(userId) && !wasSentAs(userId, name)) return;
  const handle = switchboard[name] as (message: ServerEvents[E], sent?: unknown) => void;
  const sent = takeAnswered(name, message);
  // By now another gateway or device may have the place that it names.
  if (sent && echoes[sent.command].places && isOvertaken(sent)) requestTree();
  if (sent) return handle(filledIn(message, sent), sent);
  const fitting = takeOtherValues(name, message);
  // It may be this phone's all the same, and a newer list may hold its change already.
  if (isOvertaken(fitting)) requestTree();
  handle(fitting ? addressed(message, fitting) : message);
}
