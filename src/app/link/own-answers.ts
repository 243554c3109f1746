import { echoes, type Command } from '@/protocol/commands';
import { differs, isAbsent } from '@/protocol/echoes';
import type { ServerEvent } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import { gateways } from '@/services/account';
import type { Sent } from './commands';

type Message = Record<string, unknown>;
type NamedValue = [name: string, value: unknown];
type Field = string | Record<string, string>;
type Fields = Field | readonly Field[];

type Judge = (answer: Message, payload: unknown, event: ServerEvent) => boolean;

/** An echo with loose types, so that the same code can read those of all commands. */
type AnyEcho = Partial<Record<'gateway' | 'device' | 'places' | 'names' | 'values' | 'proposes', Fields>> & {
  neverFilled?: string[];
  isAboutOther?: Judge;
  hasOtherValues?: Judge;
};

/** 'otherValues' is a success that may be another phone's, or this one's with values that the server has rounded. */
export type Fit = 'own' | 'otherValues' | 'otherThing';

/** Whether a message answers a command, judged by the command's echo. */
export function fitOf(event: ServerEvent, message: unknown, sent: Sent): Fit {
  const answer = (message ?? {}) as Message;
  const { gateway, device, places, names, values, isAboutOther, hasOtherValues } = echoOf(sent.command);
  const differ = (fields: Fields | undefined, isOther = differs) =>
    askedValues(fields, sent).some(([name, asked]) => !isAbsent(answer[name]) && isOther(answer[name], asked));
  if (differ(gateway, isOtherGateway) || differ(device, isOtherOutlet) || differ(places)) return 'otherThing';
  if (isRefusal(answer)) return 'own';
  if (differ(names) || isAboutOther?.(answer, sent.payload, event)) return 'otherThing';
  return differ(values) || hasOtherValues?.(answer, sent.payload, event) ? 'otherValues' : 'own';
}

/** Adds what was sent to an own answer that lacks it. Nothing that the server has told is changed. */
export function filledIn<Answer>(answer: Answer, sent: Sent): Answer {
  const { places, names, values, proposes } = echoOf(sent.command);
  const known = [places, names, values, proposes].flatMap((fields) => askedValues(fields, sent));
  return withGapsFilled(addressed(answer, sent), sent, known);
}

/** Fills in only gateway and device: the server need not name them to the phone that has asked. */
export function addressed<Answer>(answer: Answer, sent: Sent): Answer {
  const { gateway, device } = echoOf(sent.command);
  // Only as "gId" does an answer contain the server's key of a gateway; under other names it is the address.
  const addressOf = ([name, id]: NamedValue): NamedValue => [name, name === 'gId' ? id : gatewayAddress(id)];
  const known = [...askedValues(gateway, sent).map(addressOf), ...askedValues(device, sent)];
  return withGapsFilled(answer, sent, known);
}

function withGapsFilled<Answer>(answer: Answer, { command }: Sent, known: NamedValue[]): Answer {
  const { neverFilled = [] } = echoOf(command);
  const whole = { ...answer } as Message;
  for (const [name, value] of known) {
    if (!neverFilled.includes(name)) whole[name] ??= structuredClone(value);
  }
  return whole as Answer;
}

/** The server has several words for a success; reports and some answers have no result at all. */
export function isRefusal(answer: unknown): boolean {
  const { result } = (answer ?? {}) as Message;
  return typeof result === 'string' && !successes.includes(result);
}

const successes = ['Succeed', 'SucceedOffline', 'Success', 'success', 'progress'];

const echoOf = (command: Command): AnyEcho => echoes[command] as AnyEcho;

/** What was sent for these fields, each under its name in the answer. */
function askedValues(fields: Fields = [], { payload }: Sent): NamedValue[] {
  const asked = (typeof payload === 'string' ? JSON.parse(payload) : (payload ?? {})) as Message;
  return [fields]
    .flat()
    .flatMap((field) => (typeof field === 'string' ? [[field, field]] : Object.entries(field)))
    .filter(([, source]) => !isAbsent(asked[source]))
    .map(([name, source]) => [name, asked[source]]);
}

/** Messages name a gateway by its address or by the server's key. */
const isOtherGateway = (one: unknown, other: unknown): boolean => gatewayAddress(one) !== gatewayAddress(other);

const gatewayAddress = (id: unknown): string =>
  bareId(gateways.value.find((gateway) => gateway._id === id)?.macaddr ?? String(id));

/** Some messages name the device, some its outlet; check digits may follow the ID. */
function isOtherOutlet(one: unknown, other: unknown): boolean {
  const [a, b] = [String(one), String(other)];
  const outlets = [a, b].map((id) => /_(\d)$/.exec(id)?.[1]);
  return bareId(a) !== bareId(b) || (!outlets.includes(undefined) && outlets[0] !== outlets[1]);
}
