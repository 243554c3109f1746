/** So many digits name a gateway or a device; an outlet ("_2") or four check digits may follow. */
export const ID_DIGITS = 16;

/** An ID without outlet or check digits: the outlets of a device share it. */
export const bareId = (macaddr: string): string => macaddr.slice(0, ID_DIGITS);

export const isSameDevice = (one: { macaddr: string }, macaddr: string): boolean =>
  bareId(one.macaddr) === bareId(macaddr);
