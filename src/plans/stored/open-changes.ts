import { watch } from 'vue';
import type { PickedDate } from '@/app/input/date-picker';
import type { Sent } from '@/app/link/commands';
import { mainState } from '@/app/screen/main-state';
import { plainCopy } from '@/app/values/plain-copy';
import { unsettledDates } from '@/devices/list/interval-dates';
import { remember } from '@/phone/memory';
import type { AnyPlan } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import { contentOf } from '@/protocol/plan-content';

// The server only stores a change of the plan that a device keeps to: the gateway waters on as before until it is told.
// Messages get lost, devices are out of reach, the app is closed, and other phones do something else meanwhile. So a
// change stays open until a command that told the gateway has succeeded, or until it is certain that the device does
// something else. The phone keeps it for as long: `tell-gateway.ts` goes on with it after a new start.

/** What the phone keeps of a change. */
interface KeptChange {
  /** The device's ID. */
  device: string;
  mode: PlanMode;
  /** The plan as it was sent to the server; undefined if it was deleted. */
  plan?: AnyPlan;
  /** The first day that the user has chosen for it. */
  start?: PickedDate;
  /** The server has stored the plan with other values. */
  isAltered?: boolean;
  openedAt: number;
}

export interface OpenChange extends KeptChange {
  /** The command that sends the change to the server; undefined after a new start. */
  sent?: Sent;
  /** The command to the gateway; its answer may still be missing. */
  told?: Sent;
  /** The user is choosing the first day, or waiting until the command to the gateway can be sent. */
  isAsking?: boolean;
  failures: number;
  /** The first command to the gateway tells the user itself if it fails, so a later failure needs no pop-up. */
  isFailureKnown?: boolean;
}

/** Each change has a key of its own: another page of the app may be open, and only knows its own changes. */
const KEY = 'openChange';

/** A device may be out of reach all winter, but an older change belongs to a garden that this phone no longer shows. */
const LONGEST_KEPT = 365 * 24 * 3_600_000;

export const changes = mainState(() => ({ open: [] as OpenChange[] }));

// A changed interval plan may lack its first day until the gateway gets it. No pop-up warns of that while the change is
// open.
unsettledDates.has = (id) => changes.open.some(({ device }) => device === id);

watch(
  () => changes.open.map((change) => [keyOf(change), JSON.stringify(keptFormOf(change))]),
  (entries) => {
    for (const [key, text] of entries) remember(key, text);
  },
);

/** Notes that a command is on its way which changes the plan in force, or deletes it if `plan` is missing. */
export function noteOpenChange(sent: Sent, mode: PlanMode, plan?: AnyPlan): void {
  if (changeBy(sent)) return;
  const change = { device: sent.about, mode, plan: plainCopy(plan), openedAt: Date.now(), sent, failures: 0 };
  changes.open = [...changes.open, change];
}

/** The open change that this command sends to the server. */
export const changeBy = (sent: Sent): OpenChange | undefined => changes.open.find((change) => change.sent === sent);

export function closeChange(change: OpenChange): void {
  changes.open = changes.open.filter((one) => one !== change);
  localStorage.removeItem(keyOf(change));
}

/**
 * Opens what was still open when the app was closed. Changes in gardens that aren't shown wait until they are. The page
 * for the home network opens none: its records may show other plans than the server stores.
 */
export function reopenChanges(): void {
  const keys = Object.keys(localStorage).filter((key) => key.startsWith(KEY));
  changes.open = keys.flatMap((key) => {
    const kept = readKept(key);
    if (!kept) localStorage.removeItem(key);
    return kept ? { ...kept, failures: 0 } : [];
  });
}

export const isAltered = (change: OpenChange): boolean => !!change.isAltered || change.sent?.outcome === 'otherValues';

const keyOf = ({ device, openedAt }: KeptChange): string => `${KEY} ${device} ${openedAt}`;

function keptFormOf(change: OpenChange): KeptChange {
  const { device, mode, plan, start, openedAt } = change;
  return { device, mode, plan, start, isAltered: isAltered(change), openedAt };
}

/** Reads a kept change; undefined if it is damaged or too old. */
function readKept(key: string): KeptChange | undefined {
  try {
    const kept = JSON.parse(localStorage.getItem(key)!) as KeptChange;
    const isPlan = !!contentOf(kept.plan ?? {});
    return isPlan && Date.now() - kept.openedAt < LONGEST_KEPT ? kept : undefined;
  } catch {
    return undefined;
  }
}
