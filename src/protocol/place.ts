declare const isPlace: unique symbol;

/**
 * Where a gateway, a device or a plan stands in its list, as commands name it. In an old list that is its neighbour: so only
 * what waits for the newest one hands places out (`app/link/once-known.ts`).
 */
export type Place = number & { readonly [isPlace]: true };

/** A message, or a part of one, as others tell it: with plain numbers for places. */
export type Told<Message> = Message extends Place
  ? number
  : Message extends object
    ? { [Name in keyof Message]: Told<Message[Name]> }
    : Message;
