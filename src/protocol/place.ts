declare const isPlace: unique symbol;

/**
 * The position of a gateway, a device or a plan in its list, as commands name it. A position from an old list may
 * belong to another one by now. So only code that waits for the newest list can get a `Place`
 * (`app/link/once-known.ts`).
 */
export type Place = number & { readonly [isPlace]: true };

/** A message, or a part of one, as the server sends it: with plain numbers for places. */
export type Told<Message> = Message extends Place
  ? number
  : Message extends object
    ? { [Name in keyof Message]: Told<Message[Name]> }
    : Message;
