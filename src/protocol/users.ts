/** The app only sends "Deleted", and only receives "Hidden": such an entry is not listed, but it is counted. */
export type InviteStatus = 'Invited' | 'Accepted' | 'Rejected' | 'Cancelled' | 'Disabled' | 'Deleted' | 'Hidden';

/** Push notifications that a user wants. */
export interface NotificationSwitch {
  /** Watering start, watering end. */
  wOnc: boolean;
  wOffc: boolean;
  rStc: boolean;
  /** Low-temperature skip. */
  tStc: boolean;
  /** Battery low. */
  pStc: boolean;
  gStc: boolean;
  /** End device offline. */
  tOff: boolean;
  /** Freeze warning, anti-freeze watering. */
  fStc: boolean;
  afc: boolean;
  /** Unusual use of the manual button. */
  cLcp: boolean;
}

/** A user who shares gateways of an owner. */
export interface InviteeEntry extends Partial<NotificationSwitch> {
  email: string;
  /** Missing until the device list is loaded again. */
  inviteeId?: string;
  status: InviteStatus;
  /** `macaddr` of the shared gateways, joined by ",". */
  gList: string;
}

/** An inviter of an invitee, a client of a contractor. */
export interface OwnerEntry {
  userId: string;
  username: string;
  name: string;
  status: InviteStatus;
  note?: string;
}

/** What a contractor shows of the business. */
export interface BusinessProfile {
  comn: string;
  comw?: string;
  /** Contact name and e-mail. */
  ctn: string;
  cte: string;
  /** "+", code, blank, number. */
  phone: string;
  country: string;
  /** Service area. */
  area?: string;
  /** Listed publicly. */
  pf?: boolean;
}

/** The signed-in user; an invitee's or contractor's record is its own, not the owner's. */
export interface Credential extends Partial<BusinessProfile>, Partial<NotificationSwitch> {
  _id: string;
  /** Owners only. */
  username?: string;
  email: string;
  /** Display name of an invitee or contractor. */
  name?: string;
  invitee?: InviteeEntry[];
  owner?: OwnerEntry[];
  /** An owner's gateways; only their number counts. */
  nexora?: unknown[];
  /** Contractor. */
  buss?: boolean;
  lan: string;
  /** 12-hour clock. */
  tfm?: boolean;
  /** In-app messages refused. */
  iam?: boolean;
  volU: VolumeUnit;
  wea: WeatherView;
  /** Alarm disclaimer accepted. */
  pn5of?: boolean;
  /** Advert images already shown. */
  imgF?: string[];
}

/** Litres, US gallons. */
export type VolumeUnit = 'L' | 'G';
/** Seven days ahead; three days back and four ahead. */
export type WeatherView = 'F' | 'P';
export type TemperatureUnit = 'C' | 'F';
/** What a date begins with: day, month, year. */
export type DatePattern = 'D' | 'M' | 'Y';
