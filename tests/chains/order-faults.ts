import { areListsFresh } from '@/app/link/commands';
import { modeAfterInstant } from '@/devices/live/work-ahead';
import type { Command } from '@/protocol/commands';
import { isSameDevice } from '@/protocol/ids';
import type { EndDeviceRecord } from '@/protocol/records';
import type { DeviceAt } from '../../cloud/find.ts';
import { isInterrupted, wateringOf } from '../../cloud/simulation/watering.ts';
import { devicesInCloud, isInReach, type Order } from './garden.ts';
import { network, untilHeard, watchOrders } from './network.ts';
import { record } from './record.ts';

// What the app must never order, as far as it can know better: it has heard all that the cloud has told.

watchOrders((command, payload) => {
  if (untilHeard() > 1 || !areListsFresh()) return undefined;
  record.faults.push(...orderFaults(command, payload));
  const hasAgreed = Date.now() - network.agreedAt < LONGEST_WAIT;
  const known = hasAgreed ? [] : mastersInCloud().map(({ device }) => device);
  return (carryOut) => {
    const before = mastersInCloud().map((at) => ({ ...at, zoneValves: zoneValvesOf(at) }));
    carryOut();
    const after = mastersInCloud().map(({ device }) => device);
    for (const { gateway, device, zoneValves } of before) {
      const isLost = known.includes(device) && !after.includes(device);
      // Zone valves that leave together with their master valve don't need it any more.
      const isMissed = zoneValves.some((one) => gateway.pendravel!.includes(one));
      const fault = `a valve ends its duty as master valve, unasked: ${device.name}, by ${command}`;
      if (isLost && isMissed) record.faults.push(fault);
    }
  };
});

/** How long an order may wait for the newest device list after the user's answer, in ms. */
const LONGEST_WAIT = 25_000;

/** What is wrong with an order that goes out now. */
function orderFaults(command: Command, payload: unknown): string[] {
  const order = (payload ?? {}) as Order & { value?: unknown };
  const id = order.tId ?? order.tMacaddr;
  const outlets = devicesInCloud().filter(({ device }) => !!id && isSameDevice(device, id));
  const at = outlets.find(({ device }) => device.macaddr === id) ?? outlets[0];
  if (!at) return [];
  const faults: string[] = [];
  const isHiding = command === 'hideDevice' && !!order.value;
  const isLeaving = command === 'removePendravel' || command === 'movePendravel';
  const affected = isHiding ? [at] : isLeaving ? outlets : [];
  const busy = affected.find((one) => isInReach(one) && waters(one));
  if (busy) faults.push(`a device is ${isHiding ? 'hidden' : 'taken away'} while it waters: ${busy.device.name}`);
  const isStart = command === 'activateMultiInstant' || (command === 'activateManualMode' && order.action === true);
  const lost = isStart && mastersOf(at).find((master) => !isInReach(master));
  if (lost) faults.push(`a valve opens without its master valve: ${at.device.name}, ${lost.device.name}`);
  const isPlan = /^activate(Timer|Delay|OddEven|Interval|Month)Mode$/.test(command);
  if (isPlan && !network.isTapped && isOff(at)) faults.push(`a plan that is off is put into force: ${at.device.name}`);
  return faults;
}

/** All devices that open with others, now or after an instant watering. */
const mastersInCloud = (): DeviceAt[] =>
  devicesInCloud().filter((at) => modeAfterInstant(at.device) === 'Z' && zoneValvesOf(at).length);

const zoneValvesOf = ({ gateway, device }: DeviceAt): EndDeviceRecord[] =>
  gateway.pendravel!.filter(({ macaddr }) => device.slaveV?.includes(macaddr));

const mastersOf = ({ gateway, device }: DeviceAt): DeviceAt[] =>
  mastersInCloud().filter((one) => one.gateway === gateway && one.device.slaveV?.includes(device.macaddr));

/** By what the cloud has told: it waters, or waits for the start of an instant watering. */
export const waters = ({ device }: DeviceAt): boolean =>
  !!wateringOf(device).order || !!(device.onDuration || device.onDurSec || device.total || device.totalSec);

/** Somebody has turned the device off, and it has no plan that could come back. */
const isOff = ({ device }: DeviceAt): boolean =>
  device.currentMode === 'M' && !device.pausedMode && !isInterrupted(device) && !wateringOf(device).run;
