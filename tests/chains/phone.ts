import { vi } from 'vitest';
import { ref } from 'vue';
import { garden } from './garden.ts';

// Stands in for `phone/network` and for the phone itself, which sleeps in the pocket.

export const online = ref(true);

export const isOffline = (): boolean => !online.value;

let tellOtherNetwork = (): void => {};
export const onOtherNetwork = (handler: () => void): void => void (tellOtherNetwork = handler);

let tellWaking = (): void => {};
/** Only the newest link hears that the phone wakes. */
export const onResume = (handler: () => void): void => void (tellWaking = handler);

type Network = 'wifi' | 'cellular' | 'none';

/** The phone's network, and when the app last heard of another one. */
export const phone = { network: 'wifi' as Network, toldAt: 0 };

let isAsleep = false;

/** What has come for the app, which hears it in this order. */
let inbox: (() => void)[] = [];

export function renewPhone(): void {
  Object.assign(phone, { network: 'wifi', toldAt: 0 });
  online.value = true;
  inbox = [];
}

/** The app hears it now, or as soon as the phone wakes. */
export function tellApp(hear: () => void): void {
  inbox.push(hear);
  setTimeout(openInbox);
}

function openInbox(): void {
  while (!isAsleep && inbox.length) inbox.shift()!();
}

/** Changes the phone's network. The app hears of that a little later. */
export function useNetwork(network: Network): void {
  phone.network = network;
  garden.world.clock.after(200 + Math.random() * 2000, () =>
    tellApp(() => {
      if (phone.network !== network) return;
      phone.toldAt = Date.now();
      online.value = network !== 'none';
      if (online.value) tellOtherNetwork();
    }),
  );
}

/** The phone's timers stand still, while its clock and the world go on. */
export function sleep(seconds: number): void {
  isAsleep = true;
  for (let left = seconds; left > 0; left -= 5) {
    vi.setSystemTime(Date.now() + 5000);
    // The world's alarm has stood still, too: this sets it anew.
    garden.world.clock.after(0, () => {});
    vi.advanceTimersByTime(0);
  }
  isAsleep = false;
  const steps = [openInbox, tellWaking];
  for (const wake of Math.random() < 0.5 ? steps : steps.reverse()) wake();
}
