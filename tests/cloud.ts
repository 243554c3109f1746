import { test, type Page } from '@playwright/test';
import type { AccountControls } from '../cloud/control.ts';
import type { SignIn, WorldOptions } from '../cloud/demo.ts';
import type { Manners } from '../cloud/home-answers.ts';
import type { TemplateName } from '../cloud/templates.ts';
import type { Command, Commands } from '../src/protocol/commands.ts';
import type { ServerEvent, ServerEvents } from '../src/protocol/events.ts';
import type { InviteStatus, RaisedAlarm } from '../src/protocol/records.ts';

export const MINUTE = 60_000;

/** Longer silences are skipped: the page's timers fire once, as after a sleep. */
const SILENCE = 5 * MINUTE;

/** Fresh accounts that nobody else knows, in a time of their own: the one to sign in with, and those around it. */
export async function newAccount(template: TemplateName = 'garden', options: WorldOptions = {}) {
  const made = await ask<{ signIn: SignIn; others: SignIn[] }>('newAccount', { template, ...options });
  return { ...made, ...accountOf(made.signIn.name) };
}

/** The cloud's side of an account, by its sign-in name. */
export function accountOf(account: string) {
  const tell = <Name extends keyof AccountControls>(name: Name, fields?: Parameters<AccountControls[Name]>[1]) =>
    ask<Awaited<ReturnType<AccountControls[Name]>>>(name, { account, ...fields });

  return {
    /** The account's tree as the cloud keeps it. */
    tree: () => tell('tree'),
    /** Commands and handshakes that came, oldest first, and the number of connections now. */
    received: () => tell('received'),
    /** The next reply to the command gets lost; what it asked for is done. */
    loseReply: (command: Command) => tell('loseReply', { command }),
    /** The next such command is refused with this word. */
    refuse: (command: Command, word: string) => tell('refuse', { command, word }),
    /** Sends an event to the account's phones. */
    push: <E extends ServerEvent>(event: E, message: ServerEvents[E]) => tell('push', { event, message }),
    /** Another phone of the account sends a command. */
    send: <C extends Command>(command: C, payload: Commands[C]) => tell('send', { command, payload }),
    /** Takes a gateway or a device offline, or back online, by its ID. */
    setOnline: (id: string, online: boolean) => tell('setOnline', { id, online }),
    /** A device notices a fault; it tells if the alarm is switched on. */
    raiseAlarm: (id: string, alarm: RaisedAlarm) => tell('raiseAlarm', { id, alarm }),
    /** The link breaks; the phone connects again by itself. */
    cutLink: () => tell('cutLink'),
    revokeToken: () => tell('revokeToken'),
    signInElsewhere: () => tell('signInElsewhere'),
    answerInvitation: (email: string, status: InviteStatus) => tell('answerInvitation', { email, status }),
    /** Milliseconds until a device hears a command. */
    setSleepTime: (ms: number) => tell('setSleepTime', { ms }),
    /** The names of the devices through which water flows now. */
    openValves: () => tell('openValves'),

    /** The account's gateways on the simulated home network, each by its ID. */
    homeNetwork: {
      /** Puts them there, or only the first so many; they announce themselves in the order of the account's list. */
      join: (count?: number) => tell('joinHomeNetwork', { count }),
      /** The requests that came, as their text, oldest first. */
      heard: (id: string) => tell('heardAtHome', { id }),
      behave: (id: string, manners: Manners) => tell('behaveAtHome', { id, manners }),
      hangUp: (id: string) => tell('hangUp', { id }),
      swapAddresses: (one: string, other: string) => tell('swapAddresses', { one, other }),
    },

    /** Lets time pass, in the cloud and on the phones; they need `page.clock.install()` before their first page. */
    async advance(phones: Page | Page[], ms: number): Promise<void> {
      for (let left = ms; left > 0;) {
        const moved = await tell('advance', { ms: left });
        for (const { clock } of [phones].flat())
          await (moved > SILENCE ? clock.fastForward(moved) : clock.runFor(moved));
        await tell('deliver');
        left -= moved;
      }
    },
  };
}

async function ask<Reply>(control: string, fields: object): Promise<Reply> {
  const { baseURL } = test.info().project.use;
  const response = await fetch(`${baseURL}/control/${control}`, { method: 'POST', body: JSON.stringify(fields) });
  const reply = (await response.json()) as Reply & { message?: string };
  if (!response.ok) throw new Error(reply.message);
  return reply;
}
