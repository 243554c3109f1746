import { ref } from 'vue';
import type { Command } from '@/protocol/commands';
import type { ServerEvent } from '@/protocol/events';
import type { LinkListener } from '@/services/socket';
import { join } from '../../cloud/server/phones.ts';
import { garden, newPhone, type Order } from './garden.ts';
import { say } from './record.ts';

// Stands in for `services/socket`: the app's link to the local cloud, over a network that can be slow, lose messages, or
// break.

/** What may become of a command. */
export type Mishap = 'gets lost' | 'gets no answer' | 'is refused';

const fast = () => 20 + Math.random() * 100;

export const network = {
  /** Milliseconds that a message takes now. */
  delay: fast,
  /** What becomes of the next commands, one after the other. */
  mishaps: [] as (Mishap | undefined)[],
  /** The user taps at this moment: whatever goes out was asked for. */
  isTapped: false,
  /** The user has asked for more than one command: those to come, as "starts" or "changes" with the device's ID. */
  toFollow: [] as string[],
  /** The phone has a weak network at first: the link comes up only now. */
  comesUpAt: 0,
  /** When the app has heard what another phone did last: what it sent before couldn't take that into account. */
  informedAt: 0,
};

export const linked = ref(false);

type Connection = ReturnType<typeof newPhone> & { leave: () => void; isCut: boolean };

interface Message {
  command: Command;
  payload: unknown;
  wasAsked: boolean;
}

let listener: LinkListener | undefined;
let connection: Connection | undefined;
let isConnecting = false;
let queue: Message[] = [];
/** When the last message arrives on either way: none overtakes another. */
const arrivals = { up: 0, down: 0 };

/** Another garden: nothing of the last one is under way, and all is well again. */
export function renewNetwork(): void {
  closeLink();
  queue = [];
  arrivals.up = arrivals.down = 0;
  Object.assign(network, { toFollow: [], informedAt: 0 });
  calm();
}

/** From now on no message gets lost, or takes long. */
export function calm(): void {
  network.delay = fast;
  network.mishaps = [];
}

/** Milliseconds until the app has heard all that the cloud has told so far. */
export const untilHeard = (): number => Math.max(0, arrivals.down - Date.now()) + 1;

export function openLink(_events: ServerEvent[], itsListener: LinkListener): void {
  listener = itsListener;
  connectLink();
}

export function connectLink(): void {
  if (linked.value || isConnecting || !listener) return;
  isConnecting = true;
  setTimeout(connect, network.delay());
}

export function emit(command: Command, payload: unknown): void {
  const message = { command, payload, wasAsked: network.isTapped || isToFollow(command, payload as Order) };
  if (linked.value) send(message);
  else queue.push(message);
}

export function withdraw(command: Command, payload: unknown): void {
  const index = queue.findIndex((message) => message.command === command && message.payload === payload);
  if (index >= 0) queue.splice(index, 1);
}

export function closeLink(): void {
  isConnecting = false;
  linked.value = false;
  if (!connection) return;
  connection.isCut = true;
  connection.leave();
  connection = undefined;
}

export function renewLink(): void {
  closeLink();
  setTimeout(connectLink);
}

/** The link breaks, and comes back by itself. */
export function breakLink(): void {
  if (!connection) return;
  say('the link breaks');
  closeLink();
  setTimeout(connectLink, 1000 + Math.random() * 1000);
}

export const renewHandshake = (): void => {};

function connect(): void {
  if (!isConnecting) return;
  if (Date.now() < network.comesUpAt) return void setTimeout(connect, network.comesUpAt - Date.now());
  isConnecting = false;
  const own: Connection = { ...newPhone(hear, breakLink), leave: () => {}, isCut: false };
  own.leave = join(own.phone);
  connection = own;
  linked.value = true;
  hear('serverUTCOffset', { sOffset: garden.world.sOffset });
  listener!.connected();
  for (const message of queue.splice(0)) send(message);

  function hear(event: string, message: unknown): void {
    const text = JSON.stringify(message);
    if (isDeaf) return sayMessage('lost:', event, text);
    deliver('down', () => {
      sayMessage(own.isCut ? 'lost:' : '<-', event, text);
      if (!own.isCut) listener!.event(event as ServerEvent, text && JSON.parse(text));
    });
  }
}

/** The app sends these by itself, and nobody waits for them. */
const unnoticed = new Set<Command>(['getAllDevices', 'resetManualMode']);

/** The command that the cloud carries out gets no answer. */
let isDeaf = false;

function send({ command, payload, wasAsked }: Message): void {
  const own = connection!;
  const sentAt = Date.now();
  const text = JSON.stringify(payload);
  sayMessage(wasAsked ? '->' : 'by itself ->', command, text);
  deliver('up', () => {
    const mishap = unnoticed.has(command) ? undefined : network.mishaps.shift();
    // What was under way as the link broke may have arrived all the same.
    if (mishap === 'gets lost' || (own.isCut && Math.random() < 0.5)) return sayMessage('lost:', command);
    if (mishap === 'is refused') garden.world.traffic.refusing.set(command, 'gNotMatch');
    isDeaf = mishap === 'gets no answer';
    own.send(command, text && JSON.parse(text), wasAsked || sentAt < network.informedAt);
    isDeaf = false;
  });
}

function deliver(way: keyof typeof arrivals, arrive: () => void): void {
  arrivals[way] = Math.max(arrivals[way], Date.now() + network.delay());
  setTimeout(arrive, arrivals[way] - Date.now());
}

function isToFollow(command: Command, { tId, action }: Order = {}): boolean {
  const isStart = command === 'activateMultiInstant' || (command === 'activateManualMode' && !!action);
  const index = network.toFollow.indexOf(`${isStart ? 'starts' : 'changes'} ${tId}`);
  if (index >= 0) network.toFollow.splice(index, 1);
  return index >= 0;
}

/** Leaves out what a chain is never about. */
function sayMessage(sign: string, name: string, text = ''): void {
  if (!/^(getAllDevices-res|serverUTCOffset|battery|flowMeterValue)$/.test(name))
    say(`    ${sign} ${name} ${inShort(text)}`);
}

/** A message with names in place of IDs, and without what is off, empty or the same in all. */
function inShort(text: string): string {
  if (!text) return '';
  const isTold = (name: string, value: unknown) =>
    !!value && !/^(userId|userList|volU|result|msgF|Y|X|eco.+|pendravel|timePickerRes|ve?o?l|rpt1)$/.test(name);
  const told = JSON.stringify(JSON.parse(text), (name, value: unknown) =>
    /^\d*$/.test(name) || isTold(name, value) ? value : undefined,
  );
  const named = garden.owner.nexora
    .flatMap(({ _id, pendravel, ...gateway }) => [gateway, { ...gateway, macaddr: _id }, ...pendravel!])
    .reduce((sentence, { macaddr, name }) => sentence.replaceAll(macaddr, name), told);
  return named.replaceAll('"', '').slice(0, 160);
}
