import { watch } from 'vue';
import { online } from '@/phone/network';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { openLink, renewLink } from '@/services/socket';
import { sendSocketCmd, takeAnswered } from './commands';
import { checkUserMatch } from './guards';
import { endRefusedSession } from './session-end';
import type { Switchboard } from './switchboard';

/** False while the device list that HTTPS has brought is still fresh: the first connection needs no second one. */
let treeIsStale = false;

/** The device list has just been asked for over HTTPS. */
export const treeIsFresh = (): void => void (treeIsStale = false);

/** Connects the main screen with the server and hands every message to its handler. */
export function startLink(switchboard: Switchboard): void {
  openLink({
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
  if (treeIsStale) requestTree();
  treeIsStale = true;
}

/** Asks for the whole device list anew, without the user noticing. */
export const requestTree = (): void =>
  sendSocketCmd('getAllDevices', undefined, { quiet: true, timedOut: () => 'nothing' });

export function dispatch<E extends ServerEvent>(switchboard: Switchboard, name: E, message: ServerEvents[E]): void {
  const { userId } = (message ?? {}) as { userId?: string };
  if (!checkUserMatch(userId)) return;
  const handle = switchboard[name] as (message: ServerEvents[E], sent?: unknown) => void;
  handle(message, takeAnswered(name, message));
}
