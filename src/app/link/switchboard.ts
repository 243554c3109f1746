import type { Answered } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { Sent } from './commands';

/** One handler for every event of the server. `sent` is there only when this phone asked. */
export type Switchboard = {
  [E in ServerEvent]: (message: ServerEvents[E], sent?: Sent<Answered<E>>) => void;
};

export type Handler<Message> = (message: Message, sent?: Sent) => void;

/** A switchboard with something more done around the handlers of some events. */
export function wrapHandlers<Message>(
  switchboard: Switchboard,
  events: ServerEvent[],
  wrap: (handle: Handler<Message>, event: ServerEvent) => Handler<Message>,
): Switchboard {
  const wrapped = events.map((event) => [event, wrap(switchboard[event] as Handler<Message>, event)]);
  return { ...switchboard, ...(Object.fromEntries(wrapped) as Partial<Switchboard>) };
}
