import { findDevice } from '@/app/garden/find-device';
import { markedPlans } from '@/app/garden/interval-plans';
import { shownGateway } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { deviceOffline, gatewayOffline, ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { divideForOrder, tellWhenOver, textNaming } from '@/devices/list/orders-to-many';
import { isPlanMode, isSuspended } from '@/devices/list/work-mode';
import { endEcoPause } from '@/devices/live/eco-pause';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { isAnyInstantOn, modeAfterInstant } from '@/devices/live/work-ahead';
import { modeActions } from '@/plans/modes/mode-actions';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { ALL_PLANS, ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { twoDigits } from '@/services/wall-time';
import { hoursOf, lastLength, pauseEndText, type PauseLength } from './pause-length';

/** The gateway and the devices whose plans pause, by ID. */
export interface PauseTarget {
  gateway: string;
  devices: string[];
  /** All devices pause together, by the gateway's own button. */
  all: boolean;
}

export interface PausePlansProps {
  title: string;
  target: PauseTarget;
  last: PauseLength;
  close: () => void;
}

type Reply = ServerEvents['reqWorkModeSync-res'];

/** Asks how long a device's plan is to pause. */
export function askToPause(device: EndDeviceRecord): void {
  const at = findDevice(device.macaddr);
  if (!at || refused(phoneOffline)) return;
  const hasSeveral = device.currentMode === 'I' && markedPlans(device).length > 1;
  const title = hasSeveral ? Lan.pauseTitle3 : Lan.pauseTitle2;
  openPausePlans({ gateway: at.gateway.macaddr, devices: [device.macaddr], all: false }, title, device);
}

/** Asks how long all plans of the shown gateway are to pause. */
export function askToPauseAll(): void {
  const gateway = shownGateway.value;
  if (!gateway || refused(phoneOffline, gatewayOffline(gateway))) return;
  const { taking, leftOut } = divideForOrder(gateway.pendravel, waters, canPause);
  if (!taking.length) return void okPopUp(Lan.note, textNaming(leftOut, words.goOnWatering) || Lan.pauseAll);
  const title = taking.length > 1 ? Lan.pauseTitle : Lan.pauseTitle2;
  const ids = taking.map(({ macaddr }) => macaddr);
  openPausePlans({ gateway: gateway.macaddr, devices: ids, all: true }, title, taking[0]);
}

/** Ends the plan instead of pausing it. */
export function deactivateInstead(id: string): void {
  const device = findDevice(id)?.device;
  if (!device || !isPlanMode(device.currentMode)) return;
  const plans = { T: device.timerIndex, I: ALL_PLANS, D: 0, O: 0, Y: 0 };
  modeActions[device.currentMode].deactivate?.(device, plans[device.currentMode]);
}

/** Sends a pause for one or all of a gateway's devices. */
export const pausePlans = (target: PauseTarget, length: PauseLength): void =>
  onceListed((place) => sendPause(target, length, place));

function sendPause({ gateway: id, devices, all }: PauseTarget, length: PauseLength, place: Placing): void {
  const gateway = all ? gatewayOf(id) : findDevice(devices[0])?.gateway;
  const list = gateway?.pendravel ?? [];
  // While the user was choosing, some plans may have ended, and some devices may have gone out of reach.
  const takes = (device: EndDeviceRecord) => (all ? canPause(device) : isPlanMode(device.currentMode));
  const pausing = list.filter((device) => devices.includes(device.macaddr) && takes(device));
  const ids = pausing.map(({ macaddr }) => macaddr);
  const hours = hoursOf(length);
  const goOnText = () => textNaming(wateringMeanwhile(id, ids, hours), words.goOnWatering);
  const time = gatewayTime(gateway);
  if (
    !gateway ||
    refused(
      gatewayOffline(gateway),
      refuseIf(!pausing.length, Lan.note, (all && goOnText()) || Lan.pauseAll),
      () => !all && deviceOffline(pausing[0])(),
      refuseIf(time === undefined, Lan.note, words.clockUnknown),
      ownerNotFollowed,
    )
  )
    return;
  const [named] = all ? list : pausing;
  const sent = sendSocketCmd(
    'pausePlan',
    {
      gId: gateway._id,
      tId: named.macaddr,
      tIndex: place(list.indexOf(named)),
      pauseDur: hours,
      selfPauseDur: length.own,
      pdType: length.preset === undefined ? 1 : 0,
      allPn: all,
      st: all ? pausing.map((device) => place(list.indexOf(device))) : [],
      mqId: `${twoRandomDigits()}-${pauseEndText(gateway, time!, hours)}`,
      ...userFields(),
    },
    { about: named.macaddr, devices: list.map(({ macaddr }) => macaddr) },
  );
  if (all) void tellWhenOver('pauseAll', [sent], goOnText, words.pausedOthers);
}

/** The server sends this answer only if a pause has failed. */
export function onPausePlanRes(reply: ServerEvents['pausePlan-res'], sent?: Sent<'pausePlan'>): void {
  if (sent) tellRefusal(reply);
}

/**
 * Plans pause now, whichever phone asked for it. The same message follows a change of some settings, but then it names
 * no new pause.
 */
export function onReqWorkModeSyncRes(reply: Reply, sent?: Sent<'pausePlan'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  // After a change of settings `mqId` may be anything. If it might still be a pause, the device list tells.
  if (!isPauseId(reply.mqId)) return reply.mqId && reply.pDur ? fetchTree() : undefined;
  const list = gatewayOf(reply.gMacaddr)?.pendravel ?? [];
  const ids = reply.allPn ? devicesAt(reply.st, sent?.devices ?? list.map(({ macaddr }) => macaddr)) : [reply.tMacaddr];
  const paused = list.filter(({ macaddr }) => ids.includes(macaddr));
  for (const device of paused) keepPause(device, reply);
  // The answer to another phone may not say which devices pause, and one of them may be back in its plan unreported.
  if (!paused.length || paused.some(({ mqId }) => mqId !== reply.mqId)) fetchTree();
}

const openPausePlans = (target: PauseTarget, title: string, device: EndDeviceRecord): void =>
  void openPopUp('pause-plans', { target, title, last: lastLength(device) }, device.macaddr);

/** A pause of all is about this device: it waters by a plan, will go back to one, or waits for its turn in a batch. */
const waters = (device: EndDeviceRecord): boolean =>
  !isSuspended(device) && (isPlanMode(modeAfterInstant(device)) || isAnyInstantOn(device));

/** The devices that water while the others of their gateway pause for so many hours. */
function wateringMeanwhile(gateway: string, pausing: string[], hours: number): EndDeviceRecord[] {
  // An earlier pause may end before this one.
  const endsEarlier = ({ pausedMode, pauseDur }: EndDeviceRecord) =>
    isPlanMode(pausedMode) && !!pauseDur && pauseDur > 0 && (hours === ENDLESS_PAUSE || pauseDur <= hours);
  const isAbout = (device: EndDeviceRecord) => waters(device) || endsEarlier(device);
  const takes = ({ macaddr }: EndDeviceRecord) => pausing.includes(macaddr);
  return divideForOrder(gatewayOf(gateway)?.pendravel, isAbout, takes).leftOut;
}

const canPause = ({ status, hide, currentMode }: EndDeviceRecord): boolean =>
  status === 'Connected' && !hide && isPlanMode(currentMode);

/** The devices at places such as "0,2,5". */
const devicesAt = (places: string | undefined, ids: string[]): (string | undefined)[] =>
  (String(places ?? '').match(/\d+/g) ?? []).map((place) => ids[Number(place)]);

function keepPause(device: EndDeviceRecord, { allPn, pMode, pDur, spDur, pdt, mqId }: Reply): void {
  const { currentMode, pausedMode } = device;
  // Only a mode with plans can be paused, so any other one is skipped.
  const mode = [allPn ? currentMode : (pMode ?? ''), currentMode, pausedMode].find(isPlanMode);
  if (!mode || device.mqId === mqId) return;
  change(device, { currentMode: 'N', pausedMode: mode, mqId });
  endEcoPause(device);
  noteRunCalledOff(device);
  if (pDur) device.pauseDur = pDur / 10;
  if (spDur) device.selfPauseDur = spDur / 10;
  if (pdt !== undefined) device.pdType = pdt;
}

/** Whether an ID is that of a pause: two digits and a text, such as "07-8/3/2024, Fri, 09:07". */
const isPauseId = (id: string | undefined): boolean => /^\d\d-./.test(id ?? '');

/** The two random digits at the start of a pause's ID. */
const twoRandomDigits = (): string => twoDigits(Math.floor(Math.random() * 100));
