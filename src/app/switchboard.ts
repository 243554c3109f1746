import type { Answered } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { Sent } from './commands';

/** One handler for every event of the server. `sent` is there only when this phone asked. */
export type Switchboard = {
  [E in ServerEvent]: (message: ServerEvents[E], sent?: Sent<Answered<E>>) => void;
};
