import { toRaw, watch } from 'vue';
import { askForTree, type Sent } from '@/app/link/commands';
import type { GatewayRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { gateways } from '@/services/nexora';
import { linked } from '@/services/socket';
import { direct, doubtPlans } from './direct-plans';
import { forgetSentPlan, sentPlan } from './typed-plans';

/** The server may learn of a direct plan too late for the first device list. So it is asked again after so many ms. */
const ASK_AGAIN_AFTER = [5000, 30_000];

/** After so many ms the server knows a plan for sure, and the last of these lists has come. */
const KNOWN_AFTER = 40_000;

/** For how long the server could have heard of each plan, in ms. */
const waited = new WeakMap<object, number>();

/** Requests sent just after an answer of the gateway. Their device lists are no reason to ask the gateway again. */
const undoubted = new WeakSet<Sent>();

/** Asks for the device list: the server may know the direct plans by now. `hasSpoken`: the gateway has just answered. */
export function recallStoredPlans(gateway: GatewayRecord | undefined, hasSpoken = false): void {
  if (gateway?.status !== 'Connected') return;
  const sent = askForTree();
  if (hasSpoken) undoubted.add(sent);
}

/** A device list has come. The gateway is asked again, unless it had just answered when the list was asked for. */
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
    recallStoredPlans(due[0], true);
  });
}

/** Lets time pass for the plans of a gateway. An offline gateway tells the server only once it is back. */
function isTimeToAsk(gateway: GatewayRecord, passed: number): boolean {
  const dues = (gateway.pendravel ?? []).flatMap(({ macaddr }) => {
    const plan = unheardPlan(macaddr);
    if (!plan) return [];
    const before = waited.get(plan) ?? 0;
    const after = gateway.status === 'Connected' ? before + passed : 0;
    waited.set(plan, after);
    if (after >= KNOWN_AFTER && !direct.has(macaddr)) forgetSentPlan(macaddr);
    return ASK_AGAIN_AFTER.filter((wait) => before < wait && wait <= after);
  });
  return dues.length > 0;
}

/** What a device has got from this page, while the server may still tell the plan before. */
const unheardPlan = (macaddr: string): object | undefined => toRaw(direct.get(macaddr)) ?? sentPlan(macaddr);
