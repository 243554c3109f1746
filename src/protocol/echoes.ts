import type { AnswersOf, Command, Commands } from './commands.ts';
import type { ServerEvents } from './events.ts';
import type { GatewayRecord } from './records.ts';

/**
 * What an answer must repeat to be a command's own: no message carries a request number, and the account's other phones
 * cause the same events. A field that the answer lacks decides nothing, and is filled in from what was sent.
 */
interface Echo<C extends Command = Command> {
  /** Where it names the gateway, by its address or by the server's key. */
  gateway?: Fields<C>;
  /** Where it names the device, with or without outlet and check digits. */
  device?: Fields<C>;
  /** What comes back as it was sent. Compared by value; fields that the server adds don't count. */
  repeats?: Fields<C>;
  /** What the server may answer with another value than was asked. */
  proposes?: Fields<C>;
  /** Those of the above whose absence has a meaning. */
  neverFilled?: NameIn<Answer<C>>[];
  /** No other success is its own before its interim answer has come. */
  interimFirst?: boolean;
  /** Tells another phone's answer where equal fields can't. */
  contradicts?(answer: Partial<AllOf<Answer<C>>>, sent: Commands[C], event: AnswersOf<C>): boolean;
}

/** One echo for each command; an empty one takes every answer for its own. */
export type Echoes<Group> = { [C in keyof Group & Command]: Echo<C> };

/** Answer and command name a device alike. */
export const atDevice = { gateway: 'gMacaddr', device: 'tMacaddr' } as const;

/** The command names a gateway by the server's key, the answer by its address. */
export const atGatewayKey = { gateway: { gMacaddr: 'gId' } } as const;

export const atDeviceKey = { ...atGatewayKey, device: { tMacaddr: 'tId' } } as const;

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
