/*
 * Changes which devices the garden has and what duties they hold, from two sides. The taps pick a
 * device from the app's own records, say what is coming, and call the app's functions. The other
 * phone's acts are built from the cloud's records instead, as a verb with a command and its
 * payload. `viewFaults` then holds the cloud's devices against the cards of the app.
 */
import {
  activateMasterValve,
  deactivateMasterValve,
  editZoneValves,
  masterValveDraft,
  zoneValveChoices,
} from '@/alarms/valves/master-valve';
import { gatewayFirmware } from '@/app/garden/capabilities';
import { shownGateway } from '@/app/garden/shown';
import { popUps } from '@/app/screen/pop-ups';
import { deviceOptions } from '@/devices/details/device-options';
import { unsupportedBy } from '@/devices/details/firmware-check';
import { hideDevice } from '@/devices/inventory/hiding';
import { moveDevice } from '@/devices/inventory/move-device';
import { removeDevice } from '@/devices/inventory/remove-device';
import { runKind } from '@/devices/live/live-run';
import { bareId, isSameDevice } from '@/protocol/ids';
import { gVerMasterValve } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import type { DeviceAt } from '../../cloud/find.ts';
import { wateringOf } from '../../cloud/simulation/watering.ts';
import { tap, type Story } from './chain.ts';
import { devicesInCloud, isInReach, isOld } from './garden.ts';
import { hasPlanAhead } from './gateway-plans.ts';
import { anyDevice, anyListed, cardsOf } from './happenings.ts';
import { waters } from './order-faults.ts';
import { letOtherPhoneDo, type Act } from './other-phone.ts';
import { chance, say } from './record.ts';

// The garden itself changes: devices are hidden and shown, become master valves, leave, and go to another gateway.

export const gardenChanges: Story['happenings'] = [
  [2, tap(hideOrShow)],
  [2, tap(setUpMasterValve)],
  [1, tap(endMasterValve)],
  [1, tap(remove)],
  [1, tap(move)],
  [3, otherPhoneChanges],
];

/** Enough for what else happens. */
const FEWEST_DEVICES = 4;

function hideOrShow(): void {
  const device = anyListed()!;
  say(`${device.hide ? 'show' : 'hide'} ${device.name}`);
  void hideDevice(device, !device.hide);
}

function setUpMasterValve(): void {
  const device = anyDevice();
  // Read only after `anyDevice`, which shows the gateway of the device it picks; read earlier, it
  // could be another one.
  const gateway = shownGateway.value!;
  if (!device || !deviceOptions(gateway, device).canBeMasterValve) return;
  editZoneValves(gateway, device);
  const form = popUps.at(-1);
  // If the form hasn't opened, or something else lies on top, nothing is said or activated.
  if (form?.page !== 'zone-valves') return;
  const at = { gateway, device };
  // Each zone on offer stays in with a chance of 0.7, so the list can end up empty: `slaveV` is
  // then empty too.
  const zones = zoneValveChoices(at).filter(() => chance(0.7));
  say(`make ${device.name} the master valve of ${namesOf(zones)}`);
  activateMasterValve(device.macaddr, { ...masterValveDraft(at), slaveV: idsOf(zones) });
  form.close();
}

function endMasterValve(): void {
  const device = anyDevice(({ currentMode }) => currentMode === 'Z');
  if (!device) return;
  say(`${device.name} is to be no master valve any more`);
  void deactivateMasterValve(device.macaddr);
}

function remove(): void {
  // Counts the cloud's devices, not the app's. The garden starts with five, so one can go, and at
  // four this returns.
  if (devicesInCloud().length <= FEWEST_DEVICES) return;
  // About half the time a device with a live run is preferred; if there is none, or in the other
  // half, a listed device is taken.
  const device = (chance(0.5) && anyDevice((one) => !!runKind(one))) || anyListed()!;
  say(`remove ${device.name}`);
  void removeDevice(shownGateway.value!, device);
}

function move(): void {
  const device = anyListed()!;
  if (isOld(shownGateway.value!)) return;
  say(`move ${device.name}`);
  void moveDevice(shownGateway.value!, device);
}

export function otherPhoneChanges(): Promise<void> {
  return letOtherPhoneDo(changesOf);
}

/**
 * The payloads name a device by IDs and by its positions in the cloud's arrays: as planted, Pots
 * has `gIndex` 1 and `tIndex` 0. Positions shift when a device leaves, so they are worked out
 * afresh here.
 */
function changesOf(at: DeviceAt): Act[] {
  const { owner, gateway, device } = at;
  const { macaddr, hide } = device;
  const places = { gIndex: owner.nexora.indexOf(gateway), tIndex: gateway.pendravel!.indexOf(device) };
  const address = { gMacaddr: gateway.macaddr, tMacaddr: macaddr, userId: owner._id, userList: '' };
  return [
    [hide ? 'shows' : 'hides', ['hideDevice', { ...address, ...places, field: 'hide', value: !hide }]],
    ...departures(at, places),
    ...masterValveActs(at),
  ];
}

function departures({ owner, gateway, device }: DeviceAt, places: { gIndex: number; tIndex: number }): Act[] {
  const { _id: userId, username, nexora } = owner;
  const { macaddr, tType: t = 0 } = device;
  const leaving = { ...places, gMacaddr: gateway.macaddr, tMacaddr: bareId(macaddr), t, userId, username };
  // The first gateway other than the device's own; the `!` needs the owner to have at least two.
  const target = nexora.find((one) => one !== gateway)!;
  const to = { targetGindex: nexora.indexOf(target), targetGmacaddr: target.macaddr, userList: '' };
  // Looks at all records that `isSameDevice` takes for this device: a single busy one rules out
  // the move.
  const outlets = devicesInCloud().filter((one) => isSameDevice(one.device, macaddr));
  const canMove = outlets.every(isAtRest) && !isOld(gateway) && !unsupportedBy(target, device).length;
  const acts: Act[] = canMove ? [['moves', ['movePendravel', { ...leaving, ...to, rm: false }]]] : [];
  if (devicesInCloud().length <= FEWEST_DEVICES) return acts;
  const removal = { ...leaving, rm: true, requestSync: false, ownerUsername: '' } as const;
  return [...acts, ['removes', ['removePendravel', removal]]];
}

function masterValveActs(at: DeviceAt): Act[] {
  const { gateway, device } = at;
  if (!isInReach(at) || gatewayFirmware(gateway.gVer) < gVerMasterValve) return [];
  const key = { gId: gateway._id, tId: device.macaddr };
  if (device.currentMode === 'Z') return [['ends the duty of', ['deactMasterValve', key]]];
  const others = gateway.pendravel!.filter((one) => one !== device);
  // Hidden devices are no zones, yet `isAlone` still counts a hidden master valve. For Lawn as
  // planted, `slaveV` holds Hedge and Beds; with Beds hidden, just Hedge.
  const slaveV = idsOf(others.filter(({ hide }) => !hide));
  const isAlone = !others.some(({ currentMode }) => currentMode === 'Z');
  if (!isAlone || !slaveV.length) return [];
  return [['makes a master valve of', ['activateMVMode', { ...key, slaveV, opGap: 5, clGap: -5 }]]];
}

/** Whoever can't find a device can't stop it. */
export function viewFaults(): string[] {
  // Cards come from the app, work from the cloud, matched by `macaddr`. A device that waters
  // counts only while in reach, one with a plan ahead in either case.
  const cards = gateways.value.flatMap(cardsOf).map(({ macaddr }) => macaddr);
  return devicesInCloud()
    .filter((at) => (isInReach(at) && waters(at)) || hasPlanAhead(at.device))
    .filter(({ device }) => !cards.includes(device.macaddr))
    .map(({ device }) => `a device that has work to do can't be found: ${device.name}`);
}

/** It neither waters nor waits for anything: a move then can't cut anything short. */
function isAtRest({ device }: DeviceAt): boolean {
  // A device whose plan is between two waterings passes; a paused one doesn't, nor one in mode
  // 'M', even without a run.
  const { run, order } = wateringOf(device);
  return !run && !order && !device.pausedMode && device.currentMode !== 'M';
}

const idsOf = (devices: EndDeviceRecord[]): string[] => devices.map(({ macaddr }) => macaddr);

const namesOf = (devices: EndDeviceRecord[]): string => devices.map(({ name }) => name).join(', ') || 'none';
