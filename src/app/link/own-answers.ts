import { echoes, type Command } from '@/protocol/commands';
import type { ServerEvent } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import { gateways } from '@/services/nexora';
import type { Sent } from './commands';

type Message = Record<string, unknown>;
type Field = string | Record<string, string>;
type Fields = Field | readonly Field[];

/** An echo without the types that hold it to its command. */
type AnyEcho = Partial<Record<'gateway' | 'device' | 'repeats' | 'proposes', Fields>> & {
  neverFilled?: string[];
  contradicts?: (answer: Message, payload: unknown, event: ServerEvent) => boolean;
};

/** Whether a message contradicts nothing that an answer to the command must repeat. */
export function isOwnAnswer(event: ServerEvent, message: unknown, sent: Sent): boolean {
  const answer = (message ?? {}) as Message;
  const { gateway, device, repeats, contradicts } = echoOf(sent.command);
  const agree = (fields: Fields | undefined, same: (told: unknown, asked: unknown) => boolean) =>
    askedValues(fields, sent).every(([name, asked]) => isAbsent(answer[name]) || same(answer[name], asked));
  return (
    agree(gateway, isSameGateway) &&
    agree(device, isSameOutlet) &&
    agree(repeats, isEchoOf) &&
    !contradicts?.(answer, sent.payload, event)
  );
}

/** The server's word wins: what was sent fills in only what an own answer lacks. */
export function filledIn<Answer>(answer: Answer, sent: Sent): Answer {
  const { gateway, device, repeats, proposes, neverFilled = [] } = echoOf(sent.command);
  const known: [string, unknown][] = [
    // Under any other name than "gId" an answer means the gateway's address.
    ...askedValues(gateway, sent).map(([name, id]): [string, unknown] => [
      name,
      name === 'gId' ? id : gatewayAddress(id),
    ]),
    ...[device, repeats, proposes].flatMap((fields) => askedValues(fields, sent)),
  ];
  const whole = { ...answer } as Message;
  for (const [name, value] of known) {
    if (!neverFilled.includes(name)) whole[name] ??= structuredClone(value);
  }
  return whole as Answer;
}

/** Equal by value, as far as both say something: the server adds fields, leaves some out, and may spell a number. */
function isEchoOf(told: unknown, asked: unknown): boolean {
  if (isAbsent(told) || isAbsent(asked)) return true;
  if (typeof told === 'number' || typeof asked === 'number') return Number(told) === Number(asked);
  if (typeof told !== 'object' || typeof asked !== 'object') return told === asked;
  if (Array.isArray(asked) && asked.length !== (told as unknown[]).length) return false;
  return Object.entries(asked).every(([name, value]) => isEchoOf((told as Message)[name], value));
}

const echoOf = (command: Command): AnyEcho => echoes[command] as AnyEcho;

const isAbsent = (value: unknown): value is null | undefined => value === undefined || value === null;

/** What was sent for these fields, each under its name in the answer. */
function askedValues(fields: Fields = [], { payload }: Sent): [name: string, value: unknown][] {
  const asked = (typeof payload === 'string' ? JSON.parse(payload) : (payload ?? {})) as Message;
  return [fields]
    .flat()
    .flatMap((field) => (typeof field === 'string' ? [[field, field]] : Object.entries(field)))
    .filter(([, source]) => !isAbsent(asked[source]))
    .map(([name, source]) => [name, asked[source]]);
}

/** A gateway travels under its address or under the server's key. */
const isSameGateway = (one: unknown, other: unknown): boolean => gatewayAddress(one) === gatewayAddress(other);

const gatewayAddress = (id: unknown): string =>
  bareId(gateways.value.find((gateway) => gateway._id === id)?.macaddr ?? String(id));

/** Some messages name the device, some its outlet; check digits may follow the ID. */
function isSameOutlet(one: unknown, other: unknown): boolean {
  const [a, b] = [String(one), String(other)];
  const outlets = [a, b].map((id) => /_(\d)$/.exec(id)?.[1]);
  return bareId(a) === bareId(b) && (outlets.includes(undefined) || outlets[0] === outlets[1]);
}
