import { findDevice, outletsOf, type DeviceAt } from '@/app/garden/find-device';
import { withCurrent } from '@/app/input/with-current';
import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused } from '@/app/link/guards';
import { onceListed, type ListedDevice, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { closeForm } from '@/app/screen/forms';
import { openPopUp } from '@/app/screen/pop-ups';
import { storedDegrees, userScale } from '@/app/values/degrees';
import { roundToHundredths, roundToTenths } from '@/app/values/rounding';
import { isMasterValve } from '@/devices/list/master-valves';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { change } from '@/protocol/change';
import type { AntiFreezeSettings } from '@/protocol/device-messages';
import type { ServerEvents } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import {
  antiFreeze,
  antiFreezeFields,
  antiFreezeRecord,
  flushFault,
  outletName,
  outletNumber,
  type AntiFreeze,
} from './anti-freeze';

const FORM = 'anti-freeze';

/** Lets the user set when a device flushes water, and for how long. */
export const editAntiFreeze = ({ macaddr }: EndDeviceRecord): void =>
  void openPopUp(FORM, { device: macaddr }, macaddr);

/** What the form offers beside the settings in force, in the user's units. */
export function antiFreezeChoices({ saft, saff, safg, tf }: AntiFreeze) {
  const inFahrenheit = userScale() === 'F';
  return {
    saft: withCurrent(inFahrenheit ? steps(41, 23, -1) : steps(5, -5, -1), saft),
    saff: withCurrent(inFahrenheit ? steps(2, 20, 2) : steps(1, 10, 1), saff),
    safg: withCurrent([...steps(10, 100, 10), ...steps(200, 500, 100)], safg),
    tf: withCurrent(steps(1, 8, 1), tf),
  };
}

/** Whether the outlet that is to flush can't, because it is a master valve. */
export const cannotFlush = ({ gateway, device }: DeviceAt, { safz }: AntiFreeze): boolean =>
  outletsOf(gateway, device.macaddr).some((outlet) => outletNumber(outlet) === safz && isMasterValve(outlet));

/** Sends all settings if the user has changed any; true when there is nothing to wait for. */
export function saveAntiFreeze(id: string, draft: AntiFreeze): boolean {
  const at = findDevice(id);
  if (!at) return true;
  if (cannotFlush(at, draft)) return false;
  if (JSON.stringify(draft) === JSON.stringify(antiFreeze(at.gateway, at.device))) return true;
  if (refusesFault(flushFault(at.gateway, at.device, draft))) return false;
  onceListed((place) => sendAntiFreeze(id, draft, place));
  return false;
}

function sendAntiFreeze(id: string, draft: AntiFreeze, place: Placing): void {
  const at = findDevice(id);
  if (!at || refused(ownerNotFollowed)) return;
  const value = settingsOf(draft, { ...at, place });
  sendSocketCmd('editSafp', { ...addressOf(at), value, ...userFields() }, waitOptions(at));
}

export function onEditSafpRes(reply: ServerEvents['editSafp-res'], sent?: Sent<'editSafp'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, value } = reply;
  const gateway = gatewayOf(gMacaddr);
  const device = gateway?.pendravel?.find(({ macaddr }) => macaddr === tMacaddr);
  if (gateway && device) {
    const { tf, safp, saft, safd, safe, saff, safg } = value;
    const zone = value.mZone ? { safz: value.safz } : {};
    change(antiFreezeRecord(gateway, device), { tf, safp, saft, safd, safe, saff, safg, ...zone });
  }
  if (sent) closeForm(FORM, sent.about);
}

function steps(first: number, last: number, step: number): number[] {
  return Array.from({ length: (last - first) / step + 1 }, (_, index) => first + index * step);
}

/** The settings to send. The form shows them rounded, so what the user hasn't changed is sent as it is stored. */
function settingsOf(draft: AntiFreeze, at: ListedDevice): AntiFreezeSettings {
  const stored = antiFreezeFields(at.gateway, at.device);
  const shown = antiFreeze(at.gateway, at.device);
  const storedOr = (field: 'tf' | 'saft' | 'safd' | 'saff' | 'safg', value: number) =>
    draft[field] === shown[field] ? stored[field] : value;
  return {
    tf: storedOr('tf', draft.tf * 3600),
    safp: !draft.isOn,
    saft: storedOr('saft', storedDegrees(draft.saft, 'C')),
    safd: storedOr('safd', draft.safd),
    safe: !draft.escalates,
    saff: storedOr('saff', userScale() === 'F' ? roundToTenths((draft.saff * 5) / 9) : draft.saff),
    safg: storedOr('safg', roundToHundredths(draft.safg / 100)),
    ...zoneOf(draft, at),
  };
}

function zoneOf({ safz }: AntiFreeze, { gateway, device, place }: ListedDevice) {
  if (!safz) return { mZone: false as const };
  return {
    mZone: true as const,
    safz,
    mZoneIndex: place(gateway.pendravel!.indexOf(antiFreezeRecord(gateway, device))),
    safzName: outletName(gateway, device, safz),
    mZoneTid: bareId(device.macaddr),
  };
}
