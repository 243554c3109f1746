import { gatewayHolding } from '@/app/garden/find-device';
import type { Placing } from '@/app/link/once-known';
import { plainCopy } from '@/app/values/plain-copy';
import { kindOf } from '@/devices/list/device-choice';
import { change } from '@/protocol/change';
import { outletCount, valveController } from '@/protocol/device-types';
import { bareId, isSameDevice } from '@/protocol/ids';
import { addMissingFields } from '@/protocol/missing-fields';
import type { AnyDevice, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';

/** How many devices count towards the most that a gateway can hold: all but its data boxes. */
export const deviceCount = ({ pendravel = [], ext = [] }: GatewayRecord): number =>
  new Set([...pendravel, ...ext].map(({ macaddr }) => bareId(macaddr))).size;

/** Adds a new device to its gateway, a record for each outlet. A device that is there already stays as it is. */
export function keepNewDevice(gateway: GatewayRecord, device: AnyDevice): AnyDevice {
  if (kindOf(device) === 'pn') addMissingFields(device as EndDeviceRecord);
  if (!recordsIn(listFor(gateway, device), device.macaddr).length) putDevice(gateway, splitIntoOutlets(device));
  return recordsIn(listFor(gateway, device), device.macaddr).at(-1)!;
}

export const putDevice = (gateway: GatewayRecord, records: AnyDevice[]): void =>
  records.forEach((record) => listFor(gateway, record).push(record));

/** Takes a device out of its gateway; the result is all its records. */
export function takeDevice(gateway: GatewayRecord, macaddr: string): AnyDevice[] {
  const { pendravel = [], dWexlet = [], ext = [] } = gateway;
  const taken = [pendravel, dWexlet, ext].flatMap((list: AnyDevice[]) =>
    recordsIn(list, macaddr).flatMap((record) => list.splice(list.indexOf(record), 1)),
  );
  // A gateway without devices has no batches to start.
  if (!pendravel.length && gateway.chainSC?.length) change(gateway, { chainSC: [], chainIdx: 0 });
  return taken;
}

/** The present positions of a device and its gateway, as commands name them. Undefined if the device is gone. */
export function listPlaceOf(macaddr: string, place: Placing) {
  const gateway = gatewayHolding(macaddr);
  if (!gateway) return undefined;
  const { macaddr: gMacaddr, pendravel = [], ext = [] } = gateway;
  const list: AnyDevice[] = ext.some((one) => isSameDevice(one, macaddr)) ? ext : pendravel;
  const tIndex = place(list.findIndex((one) => one.macaddr === macaddr));
  return { gMacaddr, gIndex: place(gateways.value.indexOf(gateway)), tMacaddr: bareId(macaddr), tIndex };
}

const recordsIn = (list: AnyDevice[], macaddr: string): AnyDevice[] => list.filter((one) => isSameDevice(one, macaddr));

function listFor(gateway: GatewayRecord, device: AnyDevice): AnyDevice[] {
  const name = ({ pn: 'pendravel', dw: 'dWexlet', ext: 'ext' } as const)[kindOf(device)];
  gateway[name] ??= [];
  return gateway[name];
}

function splitIntoOutlets(device: AnyDevice): AnyDevice[] {
  const { macaddr, tType = 0 } = device;
  const count = outletCount[tType];
  if (!count) return [device];
  return Array.from({ length: count }, (_, index) => {
    const outlet = { ...plainCopy(device), macaddr: `${macaddr}_${index + 1}` };
    if (count === 1) return outlet;
    if (valveController.has(tType)) return { ...outlet, name: `Morvane_${index + 1}` };
    return { ...outlet, name: `Pendravel_${index + 1}`, fms: 'on' as const };
  });
}
