/*
 * Builds the fullest of the demo's gardens: two gateways that are online and one that isn't, with
 * devices in many modes and states. The gateways get their time zone before the past waterings are
 * worked out, since those are dated in gateway time. After the account, its notifications and its
 * shares, four waterings are set going at moments shortly before `present`, so that they are under
 * way when somebody signs in. Devices are looked up by name for this, through `find`.
 */
import { DeviceType } from '../../src/protocol/device-types.ts';
import type { CalendarSlot, EndDeviceRecord, GatewayRecord, InstantModeRecord } from '../../src/protocol/records.ts';
import { addInvitee, addOwner, share } from '../accounts.ts';
import {
  dataBox,
  device,
  extender,
  gateway,
  intervalPlan,
  monthPlan,
  oddEvenPlan,
  outlets,
  sevenDayPlan,
  slot,
} from '../records.ts';
import { offsetsOf, partsOf, type Offsets } from '../simulation/gateway-time.ts';
import { instantPieces, type Piece } from '../simulation/pieces.ts';
import { startWatering } from '../simulation/watering.ts';
import type { User, World } from '../world.ts';
import { pastNotifications } from './past-notifications.ts';
import { pastWaterings } from './past-waterings.ts';

const DAY = 86_400_000;

/** An owner with three gateways, and every kind of device in a telling state. */
export function willowCottage(world: World, tag: string, present: number): User {
  const timeZone = 'Europe/London';
  const zone = offsetsOf(timeZone, present);
  // The password holds a percent sign, spaces and an ampersand, so decoding it too few times
  // leaves visible traces: a space becomes %20, then %2520, then %252520.
  const login = { gAcE: true, adm: encodeThrice('gardener'), admPw: encodeThrice('100% sun & rain') };
  const cottage = gateway({ name: 'Willow Cottage', pendravel: cottageDevices(), ...login });
  const orchard = gateway({
    name: 'Orchard',
    pendravel: orchardDevices(zone, present),
    dWexlet: [dataBox()],
    ext: [extender()],
  });
  // Commands that pass through `needOnline` are refused with 'gOffline' for this gateway.
  const allotment = gateway({ name: 'Allotment', status: 'Not connected', pendravel: [device({ name: 'Potatoes' })] });
  const nexora = [cottage, orchard, allotment];
  for (const one of nexora) {
    Object.assign(one, zone);
    // The key is the gateway record itself, not its id, so a copy of the record would not find its
    // time zone.
    world.timeZones.set(one, timeZone);
  }
  const owner = addOwner(world, { username: `willow${tag}`, nexora });
  world.notifications.set(owner._id, pastNotifications(zone, present));
  world.history.push(...pastWaterings(nexora, present));
  // The last argument limits what is shared: Sam is given the cottage alone, Alex the orchard
  // alone.
  share(owner, addInvitee(world, { email: `sam${tag}@example.com`, name: 'Sam' }), 'Accepted', [cottage]);
  share(owner, addInvitee(world, { email: `alex${tag}@example.com`, name: 'Alex' }), 'Invited', [orchard]);

  // For example, ago(6, 24) lies 384 seconds before `present`, so the 15 minutes of the front lawn
  // have 8 minutes 36 seconds left.
  const ago = (minutes: number, seconds: number) => present - (minutes * 60 + seconds) * 1000;
  const water = (name: string, how: Omit<InstantModeRecord, 'action'>, start: number) => {
    const at = { world, owner, ...find(nexora, name) };
    at.device.currentMode = 'M';
    // The stored record and the watering must agree: the start is written in the gateway's own
    // time, and the pieces are derived from this same record on the next line.
    at.device.manualMode = [{ action: true, ...partsOf(at.gateway, start), ...how }];
    startWatering(at, instantPieces(at.device.manualMode[0]), 'app', start);
  };
  water('Front lawn', { duration: 15 }, ago(6, 24));
  // At 3 minutes 12 seconds, the 2 minutes of water are over and the 3 minutes of pause are not,
  // so this one is seen pausing.
  water('Rose bed', { duration: 10, eco: true, ecoOn: 2, ecoOff: 3, ecoOnS: 0, ecoOffS: 0 }, ago(3, 12));
  water('Strawberries', { duration: 0, wType: 'v', volExp: 40, fsDur: 60 }, ago(4, 0));
  const openEnded: Piece[] = [{ seconds: 3600, openEnded: true }];
  // No start is passed here, so the clock runs the call at the right moment instead. Unlike
  // `water`, this leaves the device's `currentMode` and `manualMode` untouched.
  world.clock.at(ago(8, 30), () =>
    startWatering({ world, owner, ...find(nexora, 'Terrace pots') }, openEnded, 'button'),
  );
  return owner;
}

/** Gateways report the login of their admin page in this form. */
const encodeThrice = (text: string): string => encodeURIComponent(encodeURIComponent(encodeURIComponent(text)));

function cottageDevices(): EndDeviceRecord[] {
  // Vegetable patch is given this plan itself, Hedge a deep copy with Saturday cut from 8 minutes
  // 30 seconds to 8 minutes, so that a later change to one device's slots doesn't show up in the
  // other's.
  const summer = sevenDayPlan({
    name: 'Summer beds',
    Mo: [slot(5, 30, 12), slot(20, 15, 6)],
    We: [slot(5, 30, 12)],
    Fr: [slot(5, 30, 12)],
    Sa: [slot(6, 45, 8, 30)],
  });
  return [
    device({ name: 'Front lawn', signal: 52 }),
    device({ name: 'Rose bed', battery: 1700, signal: 70 }),
    device({ name: 'Greenhouse', tType: DeviceType.tapTimer2N32, status: 'Not connected', battery: 1600, signal: 0 }),
    device({
      name: 'Vegetable patch',
      currentMode: 'T',
      timerMode: [summer],
      fallAF: true,
      fallFlag: true,
      wc: true,
      rainP: 5,
      rainF: 10,
    }),
    device({ name: 'Strawberries', signal: 64 }),
    device({
      name: 'Hedge',
      tType: DeviceType.tapTimer,
      pausedMode: 'T',
      // This kind of device takes whole minutes only.
      timerMode: [{ ...structuredClone(summer), Sa: [slot(6, 45, 8)] }],
      pauseDur: -1,
      mqId: '07-1/1/2026, Thu, 08:00',
    }),
  ];
}

/**
 * The devices are made before their gateway exists, so the offsets are passed in to find yesterday
 * and tomorrow on the gateway's calendar.
 */
function orchardDevices(zone: Offsets, present: number): EndDeviceRecord[] {
  const yesterday = partsOf(zone, present - DAY);
  const tomorrow = partsOf(zone, present + DAY);
  const [apples, pears, cherries, berries] = outlets(['Apple trees', 'Pear trees', 'Cherry trees', 'Berries'], {
    tType: DeviceType.valveController4N32,
    fms: 'on',
  });
  const dates = { Y: yesterday.Y, X: yesterday.X, Z: yesterday.Z };
  Object.assign(apples, {
    currentMode: 'I',
    intervalMode: [
      intervalPlan({ name: 'Deep', interval: 3, slot: [slot(5, 0, 40)], act: true, ...dates }),
      intervalPlan({ name: 'Light', interval: 2, slot: [slot(21, 0, 5)], eco: true }),
    ],
  });
  const summer = [slot(6, 0, 15)];
  Object.assign(pears, { currentMode: 'O', oddEvenMode: [oddEvenPlan({ slot: [slot(4, 30, 20)] })] });
  Object.assign(cherries, { currentMode: 'Y', monthMode: [monthPlan({ Jun: summer, Jul: summer, Aug: summer })] });
  // The slot is spread after the date, so its 7:00 wins over a time of day that comes with
  // `tomorrow`.
  const party: CalendarSlot = { ...tomorrow, ...slot(7, 0, 25), e: false };
  Object.assign(berries, { currentMode: 'D', delayMode: [party] });
  // Refers to two of the outlets by `macaddr`, so those must have been made before.
  const master = device({
    name: 'Main pipe',
    tType: DeviceType.valveController1N32,
    currentMode: 'Z',
    slaveV: [apples.macaddr, pears.macaddr],
    opGap: 5,
    clGap: 5,
  });
  const pots = outlets(['Terrace pots', 'Balcony'], { tType: DeviceType.twinTapTimerN32 });
  // The order fixes each device's place, which `deviceAt` looks up and `pastWaterings` uses to
  // vary its records.
  return [apples, pears, cherries, berries, master, ...pots];
}

/**
 * The first match wins, so names must be unique across the gateways; an unknown name throws.
 */
function find(gateways: GatewayRecord[], name: string): { gateway: GatewayRecord; device: EndDeviceRecord } {
  const gateway = gateways.find(({ pendravel }) => pendravel?.some((device) => device.name === name))!;
  return { gateway, device: gateway.pendravel!.find((device) => device.name === name)! };
}
