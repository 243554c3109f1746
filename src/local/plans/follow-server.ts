import { toRaw, watch } from 'vue';
import { askForTree, type Sent } from '@/app/link/commands';
import type { GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { now } from '@/services/heartbeat';
import { linked } from '@/services/socket';
import { directPlans, doubtPlans } from './direct-plans';
import { forgetSentPlan, lastSentPlan } from './typed-plans';

/** The server may learn of a direct plan too late for the first device list. So it is asked again after so many ms. */
const ASK_AGAIN_AFTER = [5000, 30_000];

/** After so many ms the server knows a plan for sure, and the last of these lists has come. */
const KNOWN_AFTER = 40_000;

/** For each plan: for how many ms its gateway and this phone have both been connected to the server. */
const waited = new WeakMap<object, number>();

/**
 * Requests sent while this page knew what the gateway holds: their device lists are no reason to ask the gateway again.
 */
const undoubted = new WeakSet<Sent>();

/**
 * Asks for the device list: the server may know the direct plans by now. `isGatewayKnown`: this page knows what the
 * gateway holds, so the list is no reason to ask the gateway again.
 */
export function fetchStoredPlans(gateway: GatewayRecord | undefined, isGatewayKnown = false): void {
  if (gateway?.status !== 'Connected') return;
  const sent = askForTree();
  if (isGatewayKnown) undoubted.add(sent);
}

/**
 * Asks the gateway again after a device list, unless this page knew what the gateway holds when it requested the list.
 */
export function doubtAfterList(sent: Sent | undefined): void {
  if (!sent || !undoubted.has(sent)) doubtPlans();
}

/** Brings the stored plans up to date soon after the server has heard what its gateways have got from this page. */
export function followServer(): void {
  watch(now, (moment, before) => {
    // The link counts as down also while it is slow to answer. The waits only stand still then, and don't begin anew.
    const passed = linked.value ? moment - before : 0;
    const due = gateways.value.filter((gateway) => isTimeToAsk(gateway, passed));
    // One list tells of all gateways.
    fetchStoredPlans(due[0], true);
  });
}

/**
 * Adds the passed time to the waits of a gateway's plans; true if it is time to ask the server. If the gateway goes
 * offline, the waits go back to 0, as it can't tell the server.
 */
function isTimeToAsk(gateway: GatewayRecord, passed: number): boolean {
  const dues = (gateway.pendravel ?? []).flatMap(({ macaddr }) => {
    const plan = unheardPlan(macaddr);
    if (!plan) return [];
    const before = waited.get(plan) ?? 0;
    const after = gateway.status === 'Connected' ? before + passed : 0;
    waited.set(plan, after);
    if (after >= KNOWN_AFTER && !directPlans.has(macaddr)) forgetSentPlan(macaddr);
    return ASK_AGAIN_AFTER.filter((wait) => before < wait && wait <= after);
  });
  return dues.length > 0;
}

/** The plan that a gateway holds for a device, as long as the server may still tell the previous one. */
const unheardPlan = (macaddr: string): object | undefined => toRaw(directPlans.get(macaddr)) ?? lastSentPlan(macaddr);
