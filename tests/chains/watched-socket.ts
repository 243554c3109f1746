import { ref, watch } from 'vue';
import type * as Socket from '@/services/socket';
import { network, unnoticed } from './network.ts';
import { record } from './record.ts';

// Stands in for `services/socket`: the real one, a new one for each garden. Notes what the app sends, and what becomes
// of it.

interface Order {
  command: Parameters<typeof Socket.emit>[0];
  payload: unknown;
  text: string;
  at: number;
  wasAsked: boolean;
  /** Whether this command is all that a tap asks for. */
  isWhole: boolean;
  hasLeft?: boolean;
  isForgiven?: boolean;
}

/** The commands that the cloud hasn't got yet. */
let orders: Order[] = [];

/** When the last command was sent of several that one tap asks for. */
let seriesAt = 0;

let socket: typeof Socket | undefined;
let opening: Parameters<typeof Socket.openLink>;
let count = 0;

export const linked = ref(false);

export const openLink: typeof Socket.openLink = (...events) => void (opening = events);

export async function renewSocket(): Promise<void> {
  socket?.closeLink();
  orders = [];
  doneAt = seriesAt = renewedAt = 0;
  // A new number in the address loads the module anew, so that each garden has a link of its own.
  socket = (await import(/* @vite-ignore */ `../../src/services/socket.ts?${count++}`)) as typeof Socket;
  watch(socket.linked, (isUp) => (linked.value = isUp), { flush: 'sync', immediate: true });
  socket.openLink(...opening);
}

export const connectLink = (): void => socket?.connectLink();

/** When the app last wanted another link, for an answer that is lost or because the phone is online again. */
export let renewedAt = 0;

export function renewLink(): void {
  renewedAt = Date.now();
  socket?.renewLink();
}

export const renewHandshake = (): void => socket?.renewHandshake();
export const closeLink = (): void => socket?.closeLink();

export const emit: typeof Socket.emit = (command, payload) => {
  const text = JSON.stringify(payload === undefined ? [command] : [command, payload]);
  const at = Date.now();
  const wasAsked = at - Math.max(network.tappedAt, seriesAt) < LONGEST_SERIES;
  // A batch waters only after it was saved.
  const isSave = command.endsWith('ChainMode');
  if (wasAsked && !isSave && !unnoticed.has(command)) seriesAt = at;
  orders.push({ command, payload, text, at, wasAsked, isWhole: network.isTapped && !isSave });
  socket!.emit(command, payload);
};

export const withdraw: typeof Socket.withdraw = (command, payload) => {
  orders = orders.filter((order) => order.hasLeft || order.payload !== payload || order.command !== command);
  socket!.withdraw(command, payload);
};

/** What the app sends within so many ms after a tap may still come from that tap, as the last order of a long batch. */
const LONGEST_SERIES = 60_000;

/** After so many ms, a command that still waits for the link has to be withdrawn. */
const LONGEST_WAIT = 45_000;

/** The client has sent this text. */
export function noteSending(text: string): void {
  const order = orders.find((one) => one.text === text && !one.hasLeft);
  const name = text.split('"')[1];
  if (!order) return void record.faults.push(`a command goes out twice, or after it was withdrawn: ${name}`);
  if (Date.now() - order.at > LONGEST_WAIT) record.faults.push(`a command goes out late: ${name}`);
  order.hasLeft = true;
}

/** When the cloud last got all that a tap asks for. */
export let doneAt = 0;

/** The cloud has got this text. Returns whether the user had asked for it. */
export function noteArrival(text: string): boolean {
  const index = orders.findLastIndex((one) => one.text === text && one.hasLeft);
  const [{ isWhole, wasAsked }] = orders.splice(index, 1);
  if (isWhole) doneAt = Date.now();
  return wasAsked;
}

/** The user knows that something didn't get through. */
export function forgiveLosses(): void {
  for (const order of orders) order.isForgiven = order.hasLeft;
}

export const lossFaults = (): string[] =>
  orders
    .filter(({ command, isForgiven }) => !isForgiven && !unnoticed.has(command))
    .map(({ command }) => `an order is lost, and nobody knows: ${command}`);
