/*
 * Takes a command from a phone, finds its answer by name and turns a refusal into the event that
 * the phone waits for. Tests can have the next reply lost or refused through the world's traffic,
 * which also records what came in.
 */
import { answers as answeringEvents, type Command } from '../../src/protocol/commands.ts';
import type { ServerEvent } from '../../src/protocol/events.ts';
import { Refusal } from '../answers/answer.ts';
import { answers } from '../answers/index.ts';
import { toAsker, type Caller } from './phones.ts';

const actions = new Map(Object.entries(answers));
const unknown = new Set<string>();

/** Takes a command from a phone to its answer. */
export function dispatch(command: string, payload: unknown, who: Caller): void {
  const { received, losing, refusing } = who.world.traffic;
  // Recorded before the lookup, so unknown commands are listed as well.
  received.push({ command, payload });
  const action = actions.get(command) as ((payload: unknown, who: Caller) => void) | undefined;
  if (!action) return reportUnknown(command);
  // `delete` tells whether the command was marked and clears the mark, so one request loses its
  // reply, not the later ones.
  const caller = { ...who, deaf: losing.delete(command) };
  const word = refusing.get(command);
  refusing.delete(command);
  try {
    // Thrown inside the `try`, so a refusal set by a test takes the same path as a real one.
    if (word) throw new Refusal(word);
    action(payload, caller);
  } catch (error) {
    if (error instanceof Refusal) refuse(command as Command, caller, error);
    else console.error(`The local cloud failed on "${command}":`, error);
  }
}

/** A refusal repeats nothing of what was asked. */
function refuse(command: Command, who: Caller, { result, message }: Refusal): void {
  toAsker(who, refusalEvent(command), { result, errMsg: message });
}

/** If several events answer a command, a refusal comes by the one that has the command's name. */
function refusalEvent(command: Command): ServerEvent {
  const usual = `${command}-res` as ServerEvent;
  const events: Partial<Record<Command, readonly ServerEvent[]>> = answeringEvents;
  const [first = usual, ...others] = events[command] ?? [];
  // With `a-res` and `b-res` listed for command `b`, this picks `b-res`. If the usual name isn't
  // listed, the first event is taken.
  return others.includes(usual) ? usual : first;
}

function reportUnknown(command: string): void {
  if (unknown.has(command)) return;
  unknown.add(command);
  console.warn(`The local cloud has no answer to "${command}" yet: add one in cloud/answers/.`);
}
