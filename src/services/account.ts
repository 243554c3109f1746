import { computed, reactive, ref } from 'vue';
import { playerId } from '@/phone/push';
import { change } from '@/protocol/change';
import type { DeviceListResponse } from '@/protocol/http';
import { addMissingFieldsIn } from '@/protocol/missing-fields';
import type {
  AccountRecord,
  Credential,
  EndDeviceRecord,
  GatewayRecord,
  InviteeEntry,
  OwnerEntry,
} from '@/protocol/records';
import { defaultSystemParameters, type SystemParameters } from '@/protocol/system-parameters';
import { httpGet } from './http';
import { isInviteeSession, session } from './session';
import { language } from './texts';
import type { WallTime } from './wall-time';

/** The account whose gateways are shown, as the server sent it; every feature reads and changes it in place. */
export const account = ref<AccountRecord>();

export const gateways = computed<GatewayRecord[]>(() => account.value?.nexora ?? []);

/** Everybody whom the owner has invited. */
export const invitees = computed<InviteeEntry[]>(() => account.value?.invitee ?? []);

/** The signed-in user's own record; an invitee's or contractor's differs from the account. */
export const user = ref<Partial<Credential>>({});

/** The inviter or client whose gateways an invitee or contractor looks at. */
export const owner = ref<OwnerEntry>();

/** Limits and thresholds in force: the server's, once it has sent them. */
export const systemParameters = ref<SystemParameters>(defaultSystemParameters);

/** A note of the server that there is a newer app, as it came with the sign-in. */
export const newerAppNote = ref('');

/** A note of the server that this app is too old for one of the account's devices. */
export const outdatedAppNote = ref('');

/** Stamps that came with the last device list: when it came, the server's own time, and each gateway's wall clock. */
export const treeStamps = reactive({
  receivedAt: 0,
  serverTime: 0,
  gateway: new Map<string, GatewayStamp>(),
});

/** A gateway's wall clock as the server told it (ms, read in the server's zone), and when that was. */
export interface GatewayStamp {
  stamp: number;
  receivedAt: number;
  offset: number;
}

/** The server's zone in minutes, UTC minus local; unknown until the link has told it. */
export const serverUTCOffset = ref<number>();

/** A gateway that has told of itself on the home network: what it said holds, whether or not the server reaches it. */
export const reachedGateway = ref<{
  macaddr: string;
  server_linked: boolean;
  /** What the gateway's clock showed, and when; `undefined` while the gateway doesn't know the time. */
  clock?: { time: WallTime; at: number };
}>();

export const isReachedDirectly = (gateway: GatewayRecord | undefined): boolean =>
  !!gateway && gateway.macaddr === reachedGateway.value?.macaddr;

export const gatewayOf = (macaddr: string | undefined): GatewayRecord | undefined =>
  gateways.value.find((gateway) => gateway.macaddr === macaddr);

export const deviceOf = (gatewayId: string | undefined, macaddr: string | undefined): EndDeviceRecord | undefined =>
  gatewayOf(gatewayId)?.pendravel?.find((device) => device.macaddr === macaddr);

export const saveUser = (credential: Credential): void => void (user.value = { ...credential });

/** Loads the device list over HTTPS and keeps it. The caller deals with a failure. */
export async function loadDeviceList(timeOut?: number): Promise<DeviceListResponse> {
  const reply = await httpGet<DeviceListResponse>('/get-gateways', deviceListQuery(), timeOut);
  keepListAndStamps(reply);
  copyAccountToUser(reply.device);
  outdatedAppNote.value = reply.newAppVerMsg2 ?? '';
  if (reply.sysPara && reply.device.nexora.length) systemParameters.value = reply.sysPara;
  return reply;
}

/** Takes over the device list of a reply on the link. A reply without one changes nothing. */
export function keepDeviceList(reply: Partial<DeviceListResponse>): void {
  if (!reply.device) return;
  // If no list has come over HTTPS, the user's record is still empty.
  const isFirst = !treeStamps.receivedAt;
  keepListAndStamps(reply as DeviceListResponse);
  if (isFirst) copyAccountToUser(reply.device);
}

/** Forgets the device list and its clocks, but not who is signed in. Only tests call it: the app reloads instead. */
export function forgetDeviceList(): void {
  account.value = undefined;
  serverUTCOffset.value = undefined;
  change(treeStamps, { receivedAt: 0, serverTime: 0 });
  treeStamps.gateway.clear();
}

/** Keeps the wall clock that the server told for a gateway; without a time zone, or a sound stamp, there is none. */
export function keepGatewayStamp(gateway: GatewayRecord, stamp: number | undefined): void {
  const offset = zoneOffset(gateway);
  if (offset === undefined || stamp === undefined || !Number.isFinite(stamp)) return;
  treeStamps.gateway.set(gateway.macaddr, { stamp, receivedAt: Date.now(), offset });
}

/** Seconds east of UTC; `undefined` while the gateway's time zone is not known. */
export function zoneOffset(gateway: GatewayRecord): number | undefined {
  return gateway.rawOffset == null ? undefined : gateway.rawOffset + (gateway.dstOffset ?? 0);
}

function keepListAndStamps(reply: DeviceListResponse): void {
  reply.device.nexora.forEach(addMissingFieldsIn);
  account.value = reply.device;
  treeStamps.receivedAt = Date.now();
  treeStamps.serverTime = reply.dT;
  treeStamps.gateway.clear();
  reply.device.nexora.forEach((gateway, index) => keepGatewayStamp(gateway, reply.GTimeStamps[index]));
}

function deviceListQuery(): Record<string, string> {
  const userId = session.get('userId');
  return isInviteeSession()
    ? { userId, ownerId: session.get('ownerId'), lan: language.value, pId: playerId.value }
    : { userId };
}

const ownFields = [
  'username', 'email', 'invitee', 'chainIdx', 'chainName', 'chainSC', 'cLcp', 'dPat', 'fStc', 'gStc', 'lan', 'pStc',
  'rStc', 'tStc', 'wOnc', 'wOffc', 'tOff', 'tUnit', 'pn5of', 'tfm', 'afc', 'iam',
] as const; // prettier-ignore

const inviteeSwitches = ['gStc', 'pStc', 'tOff', 'rStc', 'wOnc', 'wOffc', 'fStc', 'afc', 'cLcp'] as const;

/** Fills the user's record, which is empty after a reload: an owner's from the account, an invitee's from his entry. */
function copyAccountToUser(device: AccountRecord): void {
  const mine: Partial<Record<string, unknown>> = user.value;
  if (isInviteeSession()) {
    mine.tfm = device.tfm;
    const entry = device.invitee?.find(({ email }) => email === session.get('email'));
    if (entry) for (const name of inviteeSwitches) mine[name] = !!entry[name];
    // Not every entry has this switch.
    if (entry?.tStc !== undefined) mine.tStc = entry.tStc;
  } else if (!mine.username) {
    for (const name of ownFields) mine[name] = device[name];
  }
}
