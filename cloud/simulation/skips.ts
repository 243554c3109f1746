import type { EndDeviceRecord, TemperatureSkip } from '../../src/protocol/records.ts';
import { MM_PER_INCH } from '../../src/protocol/units.ts';
import type { DeviceAt } from '../find.ts';
import { push } from '../server/phones.ts';
import type { DueSlot } from './due-slots.ts';
import { partsOf, wallTime } from './gateway-time.ts';
import { notify } from './logbook.ts';
import { rainBetween, temperatureAt, weatherOn } from './weather.ts';

const DAY = 86_400_000;

/** Why a watering is left out: mm of rain that fell or will fall, or °C. */
interface Skip {
  x: number;
  fl?: 'p' | 'f';
  st?: 1;
}

/** Skips a watering if rain or cold make it needless, and tells the phones. Returns whether it was skipped. */
export function leavesOut(at: DeviceAt, due: DueSlot): boolean {
  const { world, owner, gateway, device } = at;
  const rules = rulesFor(device, due);
  const skip = coldSkip(at, rules) ?? rainSkip(at, rules);
  if (!skip) return false;
  const { Y, X, Z, H, M } = partsOf(gateway, world.clock.now());
  const { D = 0, S = 0 } = due.slot;
  const length = skip.st ? { D, S } : { D: -D, S };
  world.history.push({ mac: device.macaddr, Y: Y * 10_000 + X * 100 + Z, H, M, ss: 0, ...length, ...skip });
  push(owner, skip.st ? 'lowTempSkip' : 'rainSkip', {});
  if (skip.st) notify(at, '10', 'Low temperature skip', `${device.name} was not watered: it is only ${skip.x} °C.`);
  else notify(at, '3', 'Rain skip', `${device.name} was not watered: ${skip.x} mm of rain.`);
  return true;
}

/** Lets the day's temperature scale the plan in force, and tells the phones when that changes. */
export function renewScaling({ world, owner, gateway, device }: DeviceAt): void {
  const highest = weatherOn(today({ world, gateway }), gateway.coord).temperatureMax * 1.8 + 32;
  const { tch, tchth = Infinity, tcl, tclth = -Infinity, currentMode } = device;
  const isPlanned = ['T', 'D', 'O', 'I', 'Y'].includes(currentMode);
  const tcwpf = !isPlanned ? 0 : tch && highest > tchth ? 1 : tcl && highest < tclth ? 2 : 0;
  if ((device.tcwpf ?? 0) === tcwpf) return;
  device.tcwpf = tcwpf;
  push(owner, 'updateWpFlag', { gMacaddr: gateway.macaddr, tMacaddr: device.macaddr, tcwpf });
}

/** A slot, made longer or shorter by the day's temperature. Heat adds no volume. */
export function scaled({ tcwpf, tchp = 0, tclp = 0 }: EndDeviceRecord, { slot, eco }: DueSlot): DueSlot {
  const factor = tcwpf === 1 ? 1 + tchp : tcwpf === 2 ? 1 - tclp : 1;
  if (slot.volExp) return { slot: { ...slot, volExp: slot.volExp * Math.min(1, factor) }, eco };
  const seconds = Math.round(((slot.D ?? 0) * 60 + (slot.S ?? 0)) * factor);
  return { slot: { H: slot.H, M: slot.M, D: Math.floor(seconds / 60), S: seconds % 60 }, eco };
}

/** The first active interval plan goes by the device's rules, as any plan does; the others have their own. */
function rulesFor(device: EndDeviceRecord, { eco: plan }: DueSlot): TemperatureSkip {
  const position = device.currentMode === 'I' ? device.intervalMode.findIndex((one) => one === plan) : -1;
  return position > device.intervalMode.findIndex(({ act }) => act) ? device.intervalMode[position] : device;
}

function coldSkip({ world, gateway }: DeviceAt, { tls, tlsth, tlsM, tlsthM }: TemperatureSkip): Skip | undefined {
  const present = temperatureAt(wallTime(gateway, world.clock.now()).getTime(), gateway.coord);
  const highest = weatherOn(today({ world, gateway }), gateway.coord).temperatureMax;
  if (tls && tlsth !== undefined && present < tlsth) return { x: present, st: 1 };
  return tlsM && tlsthM !== undefined && highest < tlsthM ? { x: highest, st: 1 } : undefined;
}

function rainSkip({ world, gateway, device }: DeviceAt, { thisM, thisthM }: TemperatureSkip): Skip | undefined {
  const { coord, rPhour = 0, rFhour = 0, rUnit } = gateway;
  const highest = weatherOn(today({ world, gateway }), coord).temperatureMax;
  if (!device.wc || (thisM && thisthM !== undefined && highest > thisthM)) return undefined;
  const now = wallTime(gateway, world.clock.now()).getTime();
  const isOver = (rain: number, threshold = Infinity) => rain > threshold * (rUnit === 'inch' ? MM_PER_INCH : 1);
  const past = rainBetween(now - rPhour * DAY, now, coord);
  if (isOver(past, device.rainP)) return { x: past, fl: 'p' };
  const forecast = rainBetween(now, now + rFhour * DAY, coord);
  return isOver(forecast, device.rainF) ? { x: forecast, fl: 'f' } : undefined;
}

const today = ({ world, gateway }: Pick<DeviceAt, 'world' | 'gateway'>): number =>
  Math.floor(wallTime(gateway, world.clock.now()).getTime() / DAY);
