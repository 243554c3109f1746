import type { Command, Commands } from '../src/protocol/commands.ts';
import type { EndDeviceRecord } from '../src/protocol/records.ts';
import { addOwner } from './accounts.ts';
import { dispatch } from './dispatch.ts';
import type { DeviceAt } from './find.ts';
import { join, type Phone } from './phones.ts';
import { device, gateway } from './records.ts';
import { createWorld } from './world.ts';

/** When a test garden begins: a Monday, 05:00 in its gateway's time. */
export const MONDAY = Date.UTC(2026, 5, 1, 5, 0);

interface Heard {
  second: number;
  event: string;
  message: Record<string, string | number>;
}

/** For unit tests of the cloud: an account with one device and two phones, without a network. */
export function testGarden(fields: Partial<EndDeviceRecord> = {}) {
  const world = createWorld({ start: MONDAY });
  const one = device(fields);
  const home = gateway({ pendravel: [one] });
  const owner = addOwner(world, { username: 'ada', nexora: [home] });
  const at: DeviceAt = { world, owner, gateway: home, device: one };
  const phoneThatNotes = (notes: Heard[]): Phone => {
    const send = (event: string, message: unknown) => {
      const second = Math.round((world.clock.now() - MONDAY) / 1000);
      notes.push({ second, event, message: message as Heard['message'] });
    };
    return { world, owner, user: owner, send, cut: () => undefined, arrived: () => Promise.resolve() };
  };
  const [own, others]: Heard[][] = [[], []];
  const phone = phoneThatNotes(own);
  join(phone);
  join(phoneThatNotes(others));
  return {
    at,
    wait: (seconds: number) => world.clock.advance(seconds * 1000),
    /** The first phone sends a command. */
    send: <C extends Command>(command: C, payload: Commands[C]) =>
      dispatch(command, payload, { world, owner, user: owner, phone }),
    /** What the first phone heard: second, event, and the values of the fields named. */
    heard: (...names: string[]) => own.map((one) => line(one, names)),
    othersHeard: (...names: string[]) => others.map((one) => line(one, names)),
  };
}

function line({ second, event, message }: Heard, names: string[]): string {
  const values = names.map((name) => message[name]).filter((value) => value !== undefined);
  return [second, event, ...values].join(' ');
}
