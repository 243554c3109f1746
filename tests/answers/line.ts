import { overWire } from '@fixtures/over-wire';
import { hear } from '@fixtures/server';
import { signIn } from '@fixtures/sign-in';
import { sent } from '@fixtures/socket';
import { wait } from '@fixtures/time';
import type { ServerEvent } from '@/protocol/events';
import { dispatch as takeInCloud } from '../../cloud/server/dispatch.ts';
import { join, type Phone } from '../../cloud/server/phones.ts';
import type { Owner, World } from '../../cloud/world.ts';

export type Message = [name: string, fields: Record<string, unknown>];

/** The app and the local cloud in one process, joined by a line on which a test holds, loses and changes messages. */
export function openLine(world: World, owner: Owner) {
  const toApp: Message[] = [];
  const send = (event: string, message?: unknown) => void toApp.push([event, overWire(message) as Message[1]]);
  const phone: Phone = { world, owner, user: owner, send, cut: () => {}, arrived: () => Promise.resolve() };
  const close = join(phone);
  signIn(phone);

  const toCloud = sent;
  const reachCloud = () => {
    for (const { command, payload } of toCloud.splice(0)) takeInCloud(command, overWire(payload), { ...phone, phone });
  };

  return {
    toCloud,
    toApp,
    close,
    reachCloud,
    fromOtherPhone: ([command, payload]: Message) =>
      takeInCloud(command, overWire(payload), { world, owner, user: owner }),

    /** Everything under way arrives, and so does what follows from it within these seconds. */
    async deliver(seconds = 0, change = (message: Message) => message): Promise<void> {
      for (let second = 0; second <= seconds; second++) {
        await wait(second && 1);
        while (toCloud.length || toApp.length) {
          reachCloud();
          for (const [event, message] of toApp.splice(0).map(change)) {
            hear(event as ServerEvent, message);
          }
          await wait(0);
        }
      }
    },
  };
}
