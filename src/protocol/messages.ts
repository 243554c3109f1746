/** Parts that many messages share. */

/** A gateway by the server's key. */
export interface GatewayKey {
  /** `_id` of the gateway. */
  gId: string;
}

export interface GatewayAddress {
  gMacaddr: string;
}

/** A device, its gateway by the server's key. */
export interface DeviceKey extends GatewayKey {
  /** Full `macaddr`. */
  tId: string;
}

export interface DeviceAddress extends GatewayAddress {
  tMacaddr: string;
}

/** Who else hears of a change. */
export interface Audience {
  /** IDs of the other users who share the gateways, joined by ",". */
  userList: string;
  /** The account's owner. */
  userId: string;
}

/** The server's verdict. A refused request may come back without its other fields. */
export interface Reply {
  /** The account's owner. */
  userId?: string;
  /** "Succeed", unless said otherwise. */
  result: string;
  errMsg?: string;
}

/** A verdict whose text for the user is called `info`. */
export interface InfoReply extends Reply {
  info?: string;
}

export type GatewayReply = Reply & GatewayAddress;
export type DeviceReply = Reply & DeviceAddress;

/** One of several fields with its new value. */
export type FieldChange<Of, Name extends keyof Of> = {
  [Field in Name]-?: { field: Field; value: NonNullable<Of[Field]> };
}[Name];

/** One of several fields with its new value, where the field's name is called `item`. */
export type ItemChange<Of, Name extends keyof Of> = {
  [Item in Name]-?: { item: Item; value: NonNullable<Of[Item]> };
}[Name];

/** A truth value that travels as text. */
export type Flag = 'true' | 'false';
