import { antiFreezeRecord, flushFault } from '@/alarms/anti-freeze/anti-freeze';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { unmarkIntervalPlans } from '@/app/garden/interval-plans';
import { shown } from '@/app/garden/shown';
import { keyOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, phoneOffline, refused, refuseIf, type Guard } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type ListedDevice, type Placing } from '@/app/link/once-known';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { closeForm } from '@/app/screen/forms';
import { closePanel } from '@/app/screen/panels';
import { ask, errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { deviceOptions } from '@/devices/details/device-options';
import { sleepMode } from '@/devices/gateway/gateway-settings';
import { isMasterValve } from '@/devices/list/master-valves';
import { endEcoPause } from '@/devices/live/eco-pause';
import { faultTexts } from '@/plans/checks/refuse-fault';
import { zoneValveFault, type Gaps } from '@/plans/rules/zone-valve';
import { plansAhead } from '@/plans/stored/standing';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { Place } from '@/protocol/place';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf, gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

const FORM = 'zone-valves';

/** How long before or after its zone valves a master valve opens or closes. */
export interface Gap {
  seconds: number;
  order: 'before' | 'after';
}

export interface MasterValveDraft {
  /** The IDs of the zone valves. */
  slaveV: string[];
  opening: Gap;
  closing: Gap;
}

/** Lets the user choose the zone valves that a master valve opens with, or tells why it can't have any. */
export function editZoneValves(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (!refused(unfit({ gateway, device }))) openPopUp(FORM, { device: device.macaddr }, device.macaddr);
}

/** What the form shows at first. */
export function masterValveDraft({ gateway, device }: DeviceAt): MasterValveDraft {
  const [seconds] = gapChoices(gateway);
  return {
    slaveV: isMasterValve(device) ? [...(device.slaveV ?? [])] : [],
    opening: gapOf(device.opGap) ?? { seconds, order: 'after' },
    closing: gapOf(device.clGap) ?? { seconds, order: 'before' },
  };
}

/** Seconds to choose from. Devices can't keep to a gap that is shorter than their sleep. */
export const gapChoices = (gateway: GatewayRecord): number[] => (sleepMode(gateway) === 'P' ? [5, 10, 15] : [15, 30]);

/**
 * The devices that can be zone valves of this one: no master valve, and no zone valve of another one. A hidden device
 * is offered only if it is a zone valve of this one already: otherwise the next change would drop it silently.
 */
export function zoneValveChoices({ gateway, device }: DeviceAt): EndDeviceRecord[] {
  const taken = otherMasters({ gateway, device }).flatMap(({ slaveV = [] }) => slaveV);
  const { slaveV: zoneValves } = masterValveDraft({ gateway, device });
  return (gateway.pendravel ?? []).filter((one) => {
    const isFree = one.macaddr !== device.macaddr && !isMasterValve(one) && !taken.includes(one.macaddr);
    return isFree && (!one.hide || zoneValves.includes(one.macaddr));
  });
}

/** Makes a device the master valve of the chosen zone valves. If none is chosen, it stops being a master valve. */
export const activateMasterValve = (id: string, draft: MasterValveDraft): void =>
  onceListed((place) => sendMasterValve(id, draft, place));

function sendMasterValve(id: string, draft: MasterValveDraft, place: Placing): void {
  const at = findDevice(id);
  if (!at) return closeForm(FORM, id);
  if (refused(gatewayOffline(at.gateway), unfit(at))) return;
  const zoneValves = zoneValveChoices(at).filter(({ macaddr }) => draft.slaveV.includes(macaddr));
  if (!zoneValves.length && isMasterValve(at.device)) return void deactivateMasterValve(id);
  const gaps = { opGap: signed(draft.opening), clGap: signed(draft.closing) };
  const noneChosen = refuseIf(!zoneValves.length, Lan.note, Lan.masterValveErr8);
  if (refused(noneChosen, tooShort(zoneValves, gaps), ownerNotFollowed)) return;
  const valves = { slaveV: zoneValves.map(({ macaddr }) => macaddr), ...gaps, ...flushToClear({ ...at, place }) };
  sendSocketCmd('activateMVMode', { ...keyOf(at), ...valves }, waitOptions(at, { periods: 2 }));
}

/** Asks before a device stops being a master valve. */
export async function deactivateMasterValve(id: string): Promise<void> {
  if (!(await ask(Lan.note, Lan.setMaster18))) return;
  const at = findDevice(id);
  if (!at || refused(phoneOffline, gatewayOffline(at.gateway), ownerNotFollowed)) return;
  sendSocketCmd('deactMasterValve', keyOf(at), waitOptions(at, { periods: 2 }));
}

export function onActivateMVModeRes(reply: ServerEvents['activateMVMode-res'], sent?: Sent<'activateMVMode'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellGatewayRefusal(reply));
  const gateway = gatewayOf(reply.gMacaddr);
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (gateway && device) {
    const { slaveV = [], opGap, clGap } = reply.MVMode ?? sent?.payload ?? device;
    change(device, { currentMode: 'Z', slaveV, opGap, clGap, pausedMode: '', mqId: '' });
    change(device, { susFlag: false, doBack: false, tcwpf: 0 });
    unmarkIntervalPlans(device);
    if (flushes({ gateway, device })) antiFreezeRecord(gateway, device).safz = '';
  }
  // Without `MVMode` the answer lacks the zone valves. Another phone may have chosen them: the device list tells.
  if (!reply.MVMode) fetchTree();
  if (!sent) return;
  leave(sent);
  if (!gateway || !device) return;
  const notes = [deviceOptions(gateway, device).hasAntiFreeze && Lan.safp13, dryFlushes(gateway, device)];
  if (notes.some(Boolean)) errorPopUp(Lan.note, notes.filter(Boolean).join('\n\n'));
}

/** Names the zone valves whose protection against frost is over before their master valve opens. */
function dryFlushes(gateway: GatewayRecord, { slaveV = [] }: EndDeviceRecord): string {
  const dry = (gateway.pendravel ?? []).filter(
    (one) =>
      slaveV.includes(one.macaddr) &&
      deviceOptions(gateway, one).hasAntiFreeze &&
      flushFault(gateway, one) !== undefined,
  );
  if (!dry.length) return '';
  const names = dry.map(({ name }) => name).join(', ');
  return `${Lan.safp} (${names}): ${faultTexts(flushFault(gateway, dry[0])!)[1]}`;
}

export function onDeactMasterValveRes(
  reply: ServerEvents['deactMasterValve-res'],
  sent?: Sent<'deactMasterValve'>,
): void {
  if (reply.result !== 'Succeed') return void (sent && tellGatewayRefusal(reply));
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (device) {
    change(device, { currentMode: 'N', slaveV: [], tch: false, tcl: false, tcwpf: 0 });
    endEcoPause(device);
  }
  if (sent) leave(sent);
}

/** Back to the device list, unless the user has gone on meanwhile. */
function leave({ about, late }: Sent): void {
  closeForm(FORM, about);
  if (!late && about === shown.device) closePanel('device');
}

const otherMasters = ({ gateway, device }: DeviceAt): EndDeviceRecord[] =>
  (gateway.pendravel ?? []).filter((one) => isMasterValve(one) && one.macaddr !== device.macaddr);

const unfit =
  (at: DeviceAt): Guard =>
  () => {
    const isAlone = (at.gateway.pendravel ?? []).length < 2;
    const isZoneValve = otherMasters(at).some(({ slaveV }) => slaveV?.includes(at.device.macaddr));
    return refused(
      refuseIf(isAlone, Lan.note, Lan.masterValveErr5),
      refuseIf(isZoneValve, Lan.note, Lan.masterValveErr6),
      refuseIf(!zoneValveChoices(at).length, Lan.note, Lan.masterValveErr7),
    );
  };

/** Refuses a zone valve whose plan has waterings that are too short for its master valve to open. */
const tooShort =
  (zoneValves: EndDeviceRecord[], gaps: Gaps): Guard =>
  () => {
    for (const device of zoneValves) {
      const fault = plansAhead(device)
        .map((plan) => zoneValveFault(plan, gaps))
        .find(Boolean);
      if (!fault) continue;
      const text = Lan.masterValveErr9 + fault[1] + Lan.masterValveErr10 + device.name + Lan.masterValveErr11;
      errorPopUp(Lan.note, text);
      return true;
    }
    return false;
  };

/**
 * A master valve can't flush water against frost. If this outlet was chosen for that, the server must clear the choice,
 * and is told in which record it stands.
 */
function flushToClear(at: ListedDevice): { safpZoneIndex?: Place } {
  const { gateway, device, place } = at;
  return flushes(at) ? { safpZoneIndex: place(gateway.pendravel!.indexOf(antiFreezeRecord(gateway, device))) } : {};
}

/** Whether this outlet of its device was chosen to flush water against frost. */
const flushes = ({ gateway, device }: DeviceAt): boolean =>
  device.macaddr.endsWith(`_${antiFreezeRecord(gateway, device).safz}`);

/** A gap as it is stored: negative if the master valve comes before its zone valves. */
const signed = ({ seconds, order }: Gap): number => (order === 'before' ? -seconds : seconds);

const gapOf = (gap: number | undefined): Gap | undefined =>
  gap ? { seconds: Math.abs(gap), order: gap < 0 ? 'before' : 'after' } : undefined;
