import { watch } from 'vue';
import { gatewayFirmware, newestFirmware } from '@/app/garden/capabilities';
import { isAwaited, sendSocketCmd, type Sent } from '@/app/link/commands';
import {
  gatewayOffline,
  gatewayOfflineOrUnsynced,
  ownerNotFollowed,
  phoneOffline,
  refused,
  refuseIf,
  type Guard,
} from '@/app/link/guards';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { ask, errorPopUp, okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { remember } from '@/phone/memory';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import type { ServerReports } from '@/protocol/reports';
import { gatewayOf, gateways } from '@/services/account';
import { now } from '@/services/heartbeat';
import { linked } from '@/services/socket';
import { Lan, words } from '@/services/texts';

/** After so many ms without a report the progress is unknown: the phone may have missed the end of the update. */
const LONGEST_SILENCE = 120_000;

/** If more than so many ms pass between two heartbeats (`now`), the phone has slept. */
const LONGEST_BEAT = 10_000;

// Kept in local storage, as the app may be started anew during an update that it has asked for.
const MINE_KEY = 'downloadFwFromAppFlag';
const GATEWAY_KEY = 'appUpgradeGWgMacaddr';

interface Upgrade {
  gateway: string;
  /** Empty without an update. Otherwise: just begun, restarting at the end, or how many parts have arrived. */
  progress: '' | 'wait' | 'rebooting' | `${number}/${number}`;
  /** When the last news of the progress came. */
  reported: number;
  /** Since when no report has come, not counting the time that the phone slept or had no link. */
  silentSince: number;
  /** This phone has asked for the update. So it restarts the gateway at the end, and tells the user. */
  mine: boolean;
  /** An update has failed. The user can't try again before a new start of the app. */
  failed: boolean;
}

/** The one gateway that takes new firmware. */
const upgrade = mainState((): Upgrade => ({
  gateway: localStorage.getItem(GATEWAY_KEY) ?? '',
  progress: '',
  reported: 0,
  silentSince: 0,
  mine: localStorage.getItem(MINE_KEY) === 'true',
  failed: false,
}));

// While the phone sleeps or has no link, it misses reports. So the silence counts only from the end of that time.
watch(now, (time, before) => {
  const wasDeaf = !linked.value || time - before > LONGEST_BEAT;
  if (wasDeaf) upgrade.silentSince = time;
  else if (upgrade.progress && time - upgrade.silentSince >= LONGEST_SILENCE) giveUp();
});

/** The pop-up that tells the user that the update seems to have stopped. The next report closes it. */
let alert: PopUp | undefined;

/** How far a gateway is with its new firmware. Undefined if it takes none, or if the last report is too old. */
export function upgradeProgress({ macaddr }: GatewayRecord): string | undefined {
  const isOutdated = now.value - upgrade.reported >= LONGEST_SILENCE;
  if (!upgrade.progress || upgrade.gateway !== macaddr || isOutdated) return undefined;
  return upgrade.progress.includes('/') ? upgrade.progress : `${Lan[upgrade.progress as 'wait' | 'rebooting']}...`;
}

/** Whether a gateway takes new firmware. Only one can at a time, as the report of the end names no gateway. */
export const isUpgrading = (): boolean => !!upgrade.progress || isAwaited('downloadFwFromApp');

/**
 * What a gateway can take, by its present firmware: the newest version, and the store that this goes into. The page for
 * the home network puts functions of its own in place of these two.
 */
export const firmwareOffer = { latest: newestFirmware, storeFor };

export const isOutOfDate = ({ gVer, hideVer }: GatewayRecord): boolean =>
  !hideVer && gatewayFirmware(gVer) < firmwareOffer.latest(gVer);

/** Brings a gateway's firmware up to date, if the user wants it. */
export async function updateFirmware(shown: GatewayRecord): Promise<void> {
  const { macaddr, gVer: present } = shown;
  if (upgrade.failed) return void errorPopUp(Lan.errorTitle, Lan.gverErr2);
  if (!isOutOfDate(shown)) return void okPopUp(Lan.note, Lan.gverInfo);
  if (!(await ask(Lan.note, Lan.gverInfo2))) return;
  if (!(await ask(Lan.note, Lan.gverInfo3, Lan.gverStart, Lan.cancel))) return;

  const gateway = gatewayOf(macaddr);
  if (!gateway) return;
  const offline = gatewayOffline(gateway, Lan.gverErr1);
  const upgradeUnderWay = refuseIf(isUpgrading(), Lan.note, words.upgradeUnderWay);
  if (refused(upgradeUnderWay, phoneOffline, offline, ownerNotFollowed)) return;
  const dataStore = firmwareOffer.storeFor(present);
  if (!dataStore) return void errorPopUp(Lan.errorTitle, Lan.gverErr2);
  const payload = {
    dataStore,
    gVer: firmwareOffer.latest(present),
    gId: gateway._id,
    gMacaddr: macaddr,
    ...userFields(),
  };
  upgrade.gateway = macaddr;
  keepProgress('');
  keepMine(true);
  rememberGateway(gateway);
  // Two periods for the start, one more for the first part.
  sendSocketCmd('downloadFwFromApp', payload, { about: macaddr, periods: 3, whenTimedOut: tellUnlessBegun });
}

export function onDownloadFwFromAppRes(
  reply: ServerEvents['downloadFwFromApp-res'],
  sent?: Sent<'downloadFwFromApp'>,
): void {
  const { result, cur, total, info, gMacaddr = upgrade.gateway } = reply;
  if (result === 'Succeed' || result === 'progress') {
    const isOther = gMacaddr !== upgrade.gateway;
    if (isOther && upgrade.mine && upgrade.progress) return;
    // Without `sent`, another phone has started the update. But the first news after a new start of the app may answer
    // this phone's own command.
    const isFirstNews = !upgrade.reported;
    if (sent) keepMine(true);
    else if (isOther || (result === 'Succeed' && !isFirstNews)) keepMine(false);
    upgrade.gateway = gMacaddr;
    keepProgress(cur === undefined || total === undefined ? 'wait' : `${cur}/${total}`);
  } else if (sent || upgrade.mine) {
    end();
    if (result === 'gOffline') markGatewayOffline();
    else errorPopUp(Lan.errorTitle, Lan.gverErr4 + (info || result));
  }
}

/** The gateway did not take the firmware, whoever had asked. */
export function onUpdateFirmwareFailed({ errType, idxOfPkt }: ServerReports['updateFirmwareFailed']): void {
  const isPlain = (part: unknown) => typeof part === 'string' || typeof part === 'number';
  const reason = [errType, idxOfPkt].filter(isPlain).join(', ');
  if (upgrade.mine) errorPopUp(Lan.errorTitle, `${Lan.gverErr2} ${reason}`.trim());
  end();
  upgrade.failed = true;
}

/** The gateway has its firmware, and needs a restart. */
export function onUpdateFirmwareSucceed(): void {
  const gateway = gatewayOf(upgrade.gateway);
  const isMine = upgrade.mine && !!gateway;
  end();
  if (!isMine || refused(gatewayOffline(gateway, Lan.gverErr5))) return;
  keepProgress('rebooting');
  restart(gateway);
}

/** A restart would break off an update. */
export const takesFirmware = ({ macaddr }: GatewayRecord): Guard =>
  refuseIf(isUpgrading() && upgrade.gateway === macaddr, Lan.note, words.upgradeUnderWay);

export function restartGateway(gateway: GatewayRecord): void {
  const offline = gatewayOfflineOrUnsynced(gateway, Lan.gor2);
  if (refused(phoneOffline, takesFirmware(gateway), offline, ownerNotFollowed)) return;
  restart(gateway);
}

export function onRebootGWRes({ result }: ServerEvents['rebootGW-res'], sent?: Sent<'rebootGW'>): void {
  if (!sent) return;
  const isUpgraded = upgrade.progress === 'rebooting' && upgrade.gateway === sent.about;
  if (isUpgraded) keepProgress('');
  if (result === 'Succeed') okPopUp(Lan.successTile, isUpgraded ? Lan.gverOk : Lan.rbOk);
  else errorPopUp(Lan.errorTitle, result === 'gNotMatch' ? result : Lan.gOfflineMsg);
}

const restart = ({ _id, macaddr: gMacaddr }: GatewayRecord): void =>
  void sendSocketCmd('rebootGW', { _id, gMacaddr }, { about: gMacaddr, whenTimedOut: tellStandstill });

/** No message about a time-out, and no new link, once the gateway has begun: the first part may take long. */
const tellUnlessBegun = ({ about }: { about: string }) =>
  upgrade.progress && upgrade.gateway === about ? 'nothing' : undefined;

/**
 * Chooses the message if no answer came to a restart. After an update the user has to switch the gateway off and on,
 * not just try again.
 */
function tellStandstill({ about }: { about: string }) {
  if (upgrade.progress !== 'rebooting' || upgrade.gateway !== about) return undefined;
  keepProgress('');
  return { text: Lan.gverErr3 };
}

function markGatewayOffline(): void {
  const gateway = gatewayOf(upgrade.gateway);
  if (gateway) gateway.status = 'Not connected';
  errorPopUp(Lan.errorTitle, Lan.gverErr1);
}

/**
 * Gives up an update when no reports come any more. Only the phone that asked for the update tells the user, and goes
 * on after a later report, unless the app was started anew.
 */
function giveUp(): void {
  keepProgress('');
  if (!upgrade.mine) return;
  localStorage.removeItem(MINE_KEY);
  alert = errorPopUp(Lan.errorTitle, Lan.gverErr3);
}

function end(): void {
  keepProgress('');
  keepMine(false);
}

function keepProgress(progress: Upgrade['progress']): void {
  change(upgrade, { progress, reported: Date.now(), silentSince: Date.now() });
  alert?.close();
}

function keepMine(mine: boolean): void {
  upgrade.mine = mine;
  if (mine) remember(MINE_KEY, 'true');
  else localStorage.removeItem(MINE_KEY);
}

function rememberGateway(gateway: GatewayRecord): void {
  remember(GATEWAY_KEY, gateway.macaddr);
  remember('appUpgradeGWgId', gateway._id);
  remember('appUpgradeGWgIndex', String(gateways.value.indexOf(gateway)));
}

/** A gateway runs from one store, and takes new firmware into another. */
function storeFor(gVer: string): 'A' | 'B' | 'C' | 'G' | undefined {
  const hasThree = gatewayFirmware(gVer) > 50_000;
  const stores = { A: 'B', B: hasThree ? 'C' : 'A', C: 'B', G: 'G', H: 'G' } as const;
  return stores[gVer.charAt(0).toUpperCase() as keyof typeof stores];
}
