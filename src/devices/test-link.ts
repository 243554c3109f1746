import { dispatch } from '@/app/link';
import { forgetAwaited } from '@/app/commands';
import { resetMainState } from '@/app/main-state';
import { popUps } from '@/app/pop-ups';
import { serverEvents } from '@/app/server-events';
import type { Command, Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { emitted } from './test-socket';

// What tests need to play the server's part, together with `test-socket.ts` in place of the link.

/** The commands that have gone out, oldest first. */
export const sentCommands = (): unknown[] => emitted.map(([command]) => command);

export const lastPayload = <C extends Command>(command: C): Commands[C] =>
  emitted.findLast(([name]) => name === command)?.[1] as Commands[C];

export const hear = <E extends ServerEvent>(event: E, message: object): void =>
  dispatch(serverEvents, event, message as ServerEvents[E]);

/** The title and text of the newest pop-up. */
export const told = (): unknown => popUps.at(-1)?.props.text;

/** Closes the newest pop-up as the user would, and lets what waits for it go on. */
export async function answer(result?: unknown): Promise<void> {
  popUps.at(-1)?.close(result);
  await new Promise((resolve) => setTimeout(resolve));
}

export function startAnew(): void {
  resetMainState();
  forgetAwaited();
  popUps.splice(0);
  emitted.splice(0);
}
