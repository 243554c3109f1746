import type { AnswersOf, Command, Commands } from './commands.ts';
import type { ServerEvents } from './events.ts';
import type { GatewayRecord } from './records.ts';

/**
 * The fields by which a command recognises its own answer: no message carries a request number, and the account's other
 * phones cause the same events. A field that the command or the answer lacks is not compared; the answer's gaps are
 * filled in from what was sent. A refusal is compared by gateway and device alone, for it may contain the values that
 * are still stored.
 */
interface Echo<C extends Command = Command> {
  /** The gateway, by its address or by the server's key. */
  gateway?: Fields<C>;
  /** The device, with or without outlet and check digits. */
  device?: Fields<C>;
  /** Positions of gateways and devices in their lists. */
  places?: Fields<C>;
  /** Which setting, plan or batch the command is about, and what is done with it. */
  names?: Fields<C>;
  /** The new values. */
  values?: Fields<C>;
  /**
   * Fields that are filled in but not compared: the server or the device may choose other values, or the two functions
   * below compare them.
   */
  proposes?: Fields<C>;
  /** Fields that are never filled in, because their absence has a meaning. */
  neverFilled?: NameIn<Answer<C>>[];
  /** Until the interim answer has come, a success by another event belongs to another phone. */
  interimFirst?: boolean;
  /**
   * For successes that can't be judged by comparing fields: whether one is about another thing, or has other values.
   */
  isAboutOther?: Judge<C>;
  hasOtherValues?: Judge<C>;
}

type Judge<C extends Command> = (answer: Partial<AllOf<Answer<C>>>, sent: Commands[C], event: AnswersOf<C>) => boolean;

/** One echo for each command. With an empty one, every answer counts as the command's own. */
export type Echoes<Group> = { [C in keyof Group & Command]: Echo<C> };

/** Answer and command name a device alike. */
export const atDevice = { gateway: 'gMacaddr', device: 'tMacaddr' } as const;

/** The command names a gateway by the server's key, the answer by its address. */
export const atGatewayKey = { gateway: { gMacaddr: 'gId' } } as const;

export const atDeviceKey = { ...atGatewayKey, device: { tMacaddr: 'tId' } } as const;

export const isAbsent = (value: unknown): value is null | undefined => value === undefined || value === null;

/**
 * Compares by value, and only what both sides contain: the server adds fields, leaves some out, and may send a number
 * as text.
 */
export function differs(told: unknown, asked: unknown): boolean {
  if (isAbsent(told) || isAbsent(asked)) return false;
  if (typeof told === 'number' || typeof asked === 'number') return numberIn(told) !== numberIn(asked);
  if (typeof told !== 'object' || typeof asked !== 'object') return told !== asked;
  if (Array.isArray(asked) && asked.length !== (told as unknown[]).length) return true;
  return Object.entries(asked).some(([name, value]) => differs((told as Record<string, unknown>)[name], value));
}

/** The position in an answer, as a number or as text; undefined if it is no whole number from 0 on. */
export function positionIn(told: unknown): number | undefined {
  const number = numberIn(told);
  return Number.isInteger(number) && number >= 0 ? number : undefined;
}

/** An empty text is no number, though `Number('')` is 0. */
const numberIn = (value: unknown): number =>
  isAbsent(value) || (typeof value === 'string' && !value.trim()) ? Number.NaN : Number(value);

type Fields<C extends Command> = Field<C> | readonly Field<C>[];

/** A name that both messages have; or `{ name in the answer: name in the command }`. */
type Field<C extends Command> =
  (NameIn<Answer<C>> & NameIn<Payload<C>>) | { [Name in NameIn<Answer<C>>]?: NameIn<Payload<C>> };

type Answer<C extends Command> = ServerEvents[AnswersOf<C>];

/** A payload that is a text is a gateway's record as JSON. */
type Payload<C extends Command> = Commands[C] extends string ? GatewayRecord : Commands[C];

type NameIn<Message> = Message extends object ? keyof Message & string : never;

type AllOf<Message> = { [Name in NameIn<Message>]: ValueIn<Message, Name> };

type ValueIn<Message, Name> = Message extends object ? Message[Name & keyof Message] : never;
