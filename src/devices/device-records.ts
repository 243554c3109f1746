import { DeviceType, outletCount, valveController } from '@/protocol/device-types';
import type { DataBoxRecord, EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';

type Named = { macaddr: string };

/** The ID of a device, which its outlets share. */
export const deviceId = (macaddr: string): string => macaddr.slice(0, 16);

export const isSameDevice = (one: Named, macaddr: string): boolean => deviceId(one.macaddr) === deviceId(macaddr);

/** How many devices a gateway has of those that it can hold only so many of; data boxes don't count. */
export const deviceCount = ({ pendravel = [], ext = [] }: GatewayRecord): number =>
  new Set([...pendravel, ...ext].map(({ macaddr }) => deviceId(macaddr))).size;

/** Adds a device to its gateway, a record for each outlet. One that is there already changes nothing. */
export function addDevice(gateway: GatewayRecord, device: EndDeviceRecord | DataBoxRecord | ExtenderRecord): Named {
  const list: Named[] = (gateway[listFor(device)] ??= []);
  if (!list.some((one) => isSameDevice(one, device.macaddr))) list.push(...outletsOf(device));
  return list.filter((one) => isSameDevice(one, device.macaddr)).at(-1)!;
}

/** Takes a device out of its gateway; the result is all its records. */
export function takeDevice(gateway: GatewayRecord, macaddr: string): Named[] {
  const taken = lists.flatMap((name) => {
    const list: Named[] = gateway[name] ?? [];
    const own = list.filter((one) => isSameDevice(one, macaddr));
    own.forEach((one) => list.splice(list.indexOf(one), 1));
    return own;
  });
  // Without devices there is nothing to start by a shortcut.
  if (!gateway.pendravel?.length && gateway.chainSC?.length) Object.assign(gateway, { chainSC: [], chainIdx: 0 });
  return taken;
}

/** The master valve that opens together with a device, if that is one of its zone valves. */
export const masterOf = ({ pendravel = [] }: GatewayRecord, { macaddr }: Named): EndDeviceRecord | undefined =>
  pendravel.find(
    (one) =>
      one.currentMode === 'Z' &&
      !isSameDevice(one, macaddr) &&
      one.slaveV?.some((id) => deviceId(id) === deviceId(macaddr)),
  );

const lists = ['pendravel', 'ext', 'dWexlet'] as const;

function listFor({ tType }: { tType?: number }): (typeof lists)[number] {
  if (tType === DeviceType.extender) return 'ext';
  return tType === DeviceType.dataBox || tType === DeviceType.soilSensor ? 'dWexlet' : 'pendravel';
}

function outletsOf(device: EndDeviceRecord | DataBoxRecord | ExtenderRecord): Named[] {
  const { macaddr, tType = DeviceType.tapTimer } = device;
  const count = outletCount[tType];
  if (!count) return [device];
  const name = (outlet: number) => {
    if (count === 1) return {};
    return valveController.has(tType) ? { name: `Morvane_${outlet}` } : { name: `Pendravel_${outlet}`, fms: 'on' };
  };
  return Array.from({ length: count }, (_, index) => ({
    ...(JSON.parse(JSON.stringify(device)) as EndDeviceRecord),
    ...name(index + 1),
    macaddr: `${deviceId(macaddr)}_${index + 1}`,
  }));
}
