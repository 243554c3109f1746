import { overWire } from '@fixtures/over-wire';
import type { Command } from '@/protocol/commands';
import { DeviceType } from '@/protocol/device-types';
import type { DeviceAddress, DeviceKey } from '@/protocol/messages';
import { weekdays } from '@/protocol/plans';
import type { EndDeviceRecord, WateringSlot } from '@/protocol/records';
import { addOwner } from '../../cloud/accounts.ts';
import type { DeviceAt } from '../../cloud/find.ts';
import { device, gateway, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../cloud/records.ts';
import { dispatch } from '../../cloud/server/dispatch.ts';
import type { Phone } from '../../cloud/server/phones.ts';
import { createWorld, endWorlds, type Owner, type World } from '../../cloud/world.ts';
import { startWithPlans, tellGateway } from './gateway-plans.ts';
import { chance, pick, record } from './record.ts';

/** The fields of commands that tell what happens to which plan. */
export type Order = Partial<DeviceAddress & DeviceKey> & {
  action?: boolean | 'Create' | 'Edit';
  timerIndex?: number;
  planIndex?: number;
  wpVerFlag?: number;
  prevModeFlag?: boolean;
};

/** The garden as the cloud has it. */
export const garden = {} as {
  world: World;
  owner: Owner;
  /** The ID of the device that most of a chain is about. */
  favourite: string;
};

/** Two gateways, and a device without a plan. The plans of the others water soon after ten, once they are kept. */
export function plantGarden(): void {
  endWorlds();
  const world = createWorld({ start: Date.now() });
  const owner = addOwner(world, { username: 'ada', chainSC: [true], nexora: [home(), cottage()] });
  Object.assign(garden, { world, owner });
  startWithPlans(devicesInCloud().map(({ device }) => device));
  garden.favourite = pick(owner.nexora[0].pendravel!).macaddr;
}

function home() {
  const lawn = device({
    ...{ name: 'Lawn', currentMode: 'T', timerIndex: 1, timerMode: [week('A', 3), week('B', 4), week('C', 5)] },
    chainMode: [{ use: true, dm: 4, ds: 0, start: '0', delay: 1 }],
  });
  const hedge = device({
    ...{ name: 'Hedge', currentMode: 'I', chainMode: [{ use: true, dm: 3, ds: 0, start: '2', delay: 1 }] },
    intervalMode: [5, 9, 13].map((minute, index) =>
      intervalPlan({ name: `${index}`, interval: 1, slot: fromTen(minute), act: index !== 1, Y: 2026, X: 6, Z: 1 }),
    ),
  });
  const beds = device({
    ...{ name: 'Beds', currentMode: 'O', oddEvenMode: [oddEvenPlan({ slot: fromTen(7) })] },
    monthMode: [monthPlan({ Jun: fromTen(8), Jul: fromTen(8) })],
    delayMode: [{ Y: 2026, X: 6, Z: 20, ...slot(5, 0, 5), e: false }],
  });
  return gateway({ name: 'Home', pendravel: [lawn, hedge, beds], chainSC: [true] });
}

function cottage() {
  const pots = device({
    ...{ name: 'Pots', tType: DeviceType.tapTimer, currentMode: 'T', timerMode: [week('D', 6), week('E', 8)] },
    chainMode: [{ use: true, dm: 2, ds: 0, start: '0', delay: 1 }],
  });
  return gateway({
    name: 'Cottage',
    pendravel: [pots, device({ name: 'Tubs', tType: DeviceType.valveController1N32 })],
  });
}

const fromTen = (minute: number): WateringSlot[] => [slot(10, minute, 3), slot(11, minute, 3)];

const week = (name: string, minute: number) =>
  sevenDayPlan({ name, ...Object.fromEntries(weekdays.map((day) => [day, fromTen(minute)])) });

/** All devices, as the cloud has them. */
export const devicesInCloud = (): DeviceAt[] =>
  garden.owner.nexora.flatMap((one) => one.pendravel!.map((device) => ({ ...garden, gateway: one, device })));

/** Things that happen to one device meet more often. */
export const anyOf = <At extends Pick<DeviceAt, 'device'>>(devices: At[]): At =>
  (chance(0.7) && devices.find(({ device }) => device.macaddr === garden.favourite)) || pick(devices);

/** A phone of the owner; its commands are carried out at once. */
export function newPhone(hear: (event: string, message: unknown) => void = () => {}, cut = () => {}) {
  let isRefused = false;
  const phone: Phone = {
    ...{ ...garden, user: garden.owner, cut, arrived: () => Promise.resolve() },
    send(event, message) {
      isRefused ||= !!message && typeof message === 'object' && 'errMsg' in message;
      hear(event, message);
    },
  };

  function send(command: Command, payload: unknown, wasAsked = true): void {
    const order = (payload ?? {}) as Order;
    const device = devicesInCloud().find(({ device }) => device.macaddr === (order.tId ?? order.tMacaddr))?.device;
    const before = device && doingOf(device);
    isRefused = false;
    dispatch(command, overWire(payload), { ...phone, phone });
    if (isRefused || !device) return;
    // Of itself the app may only repeat what a device does already. A stop is the user's, though it may have had to wait.
    const isOwnIdea = !wasAsked && /^(activate|deleteActivated)/.test(command);
    if (isOwnIdea && doingOf(device) !== before) {
      record.faults.push(`the app changes by itself what a device does: ${device.name}, with ${command}`);
    }
    tellGateway(command, order, device);
  }

  return { phone, send };
}

/** What a device does by its record: the plans that it keeps to, or that it was told to water at once. */
function doingOf({ currentMode, timerIndex, intervalMode, manualMode }: EndDeviceRecord): string {
  const marked = intervalMode.flatMap(({ act }, index) => (act ? index : []));
  const which = { T: timerIndex, I: marked, M: manualMode[0].action };
  return JSON.stringify([currentMode, which[currentMode as keyof typeof which]]);
}
