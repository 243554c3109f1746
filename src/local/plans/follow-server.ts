import { toRaw, watch } from 'vue';
import { askForTree, type Sent } from '@/app/link/commands';
import { localGateway } from '@/local/link/gateway';
import type { GatewayRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { direct, doubtPlans, isUnheard, showsDirectPlan } from './direct-plans';

/** The server may hear of a direct plan only after it was asked for its list. It is asked again after so many ms. */
const ASK_AGAIN_AFTER = [5000, 30_000];

/** When the server is asked again about each direct plan. */
const dueTimes = new WeakMap<object, number[]>();

/** Requests for device lists that bring nothing which the gateway might know better: it has just spoken. */
const undoubted = new WeakSet<Sent>();

/** The server may have heard by now of what was direct before: its list tells. */
export function recallStoredPlans(gateway: GatewayRecord | undefined, hasSpoken = false): void {
  if (gateway?.status !== 'Connected') return;
  const sent = askForTree();
  if (hasSpoken) undoubted.add(sent);
}

/** A device list has come. Unless it only follows the gateway's own word, that is asked again. */
export function doubtAfterList(sent: Sent | undefined): void {
  if (!sent || !undoubted.has(sent)) doubtPlans();
}

/** Brings back the stored plans that a direct one hides, soon after the server has heard of that. */
export function followServer(): void {
  watch(now, (moment, before) => {
    const gateway = localGateway.value;
    const hiding = gateway?.pendravel?.filter(showsDirectPlan) ?? [];
    const plans = hiding.map(({ macaddr }) => toRaw(direct.get(macaddr)!));
    const times = ASK_AGAIN_AFTER.map((wait) => moment + wait);
    for (const plan of plans) if (!dueTimes.has(plan) || isUnheard(gateway!)) dueTimes.set(plan, times);
    const isDue = plans.some((plan) => dueTimes.get(plan)!.some((time) => before < time && time <= moment));
    if (isDue) recallStoredPlans(gateway, true);
  });
}
