import type { DeviceAt } from '@/app/garden/find-device';
import { outOfReach, refused, refuseIf, type Guard } from '@/app/link/guards';
import { joinText } from '@/app/screen/pop-ups';
import { sentence } from '@/app/values/sentence';
import { mastersOf } from '@/devices/list/master-valves';
import { batteryLevels, hasBatteryReading } from '@/devices/live/battery';
import { linkStatus } from '@/devices/live/link-status';
import type { Fault } from '@/plans/rules/fault';
import type { Pulses } from '@/plans/rules/pulses';
import type { PlanLists } from '@/plans/rules/slot-lists';
import { zoneValveFault } from '@/plans/rules/zone-valve';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { refusesFault } from './refuse-fault';

// What must hold before a valve opens at once. An operation asks `refusesToOpen` as soon as it knows the device, and
// `openingFault` and `flowMeterMissing` when it knows how much to water. Plans open a valve later: `device-fault.ts`
// checks them.

/**
 * The valve can't be opened now, might not close again, or would get no water, as its master valve can't open. If so, the
 * user has read why. An order for several devices names the one that is meant.
 */
export function refusesToOpen(at: DeviceAt, { isOneOfMany = false } = {}): boolean {
  const { gateway, device } = at;
  return isOneOfMany
    ? refused(...unfit(at, device.name)) || refusesWithoutMaster(at, `${device.name}: `)
    : refused(outOfReach(gateway, device), batteryTooLow(device)) || refusesWithoutMaster(at);
}

/** A zone valve would get no water, as its master valve can't open. If so, the user has read which one that is. */
export const refusesWithoutMaster = (at: DeviceAt, name = ''): boolean =>
  refused(
    ...mastersOf(at).flatMap((master) =>
      unfit({ gateway: at.gateway, device: master }, name + sentence(words.masterValve, master.name)),
    ),
  );

/** What keeps a valve from opening, told with the name of that valve. */
const unfit = ({ gateway, device }: DeviceAt, name: string): Guard[] => [
  refuseIf(linkStatus(device, gateway) !== 'Connected', Lan.errorTitle, `${name}: ${Lan.testErr8}`),
  batteryTooLow(device, `${name}: `),
];

/** With so little power a valve might open, but not close again. */
export const batteryTooLow = (device: EndDeviceRecord, name = ''): Guard =>
  refuseIf(
    hasBatteryReading(device) && device.battery < batteryLevels(device).lowest,
    Lan.note,
    joinText({ name }, Lan.replaceBtty, Lan.battErrTxt),
  );

/** Refuses an instant watering by volume if the device has no flow meter. */
export const flowMeterMissing =
  ({ fms }: EndDeviceRecord): Guard =>
  () =>
    refusesFault(fms === 'on' ? undefined : ['flowMeterMissing']);

/** An opening of so many seconds is over before a master valve has opened, so that nothing flows. */
export const openingFault = (at: DeviceAt, length: number, pulses?: Pulses): Fault | undefined =>
  masterFault(at, { mode: 'O', wType: 'd', lists: [{ key: '', slots: [{ start: 0, length, number: 1 }] }], pulses });

/** The same for the waterings of a plan. The device may be the zone valve of several master valves. */
export const masterFault = (at: DeviceAt, plan: PlanLists): Fault | undefined =>
  mastersOf(at)
    .map((master) => zoneValveFault(plan, master))
    .find(Boolean);
