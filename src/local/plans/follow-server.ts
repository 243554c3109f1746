import { toRaw, watch } from 'vue';
import { askForTree, type Sent } from '@/app/link/commands';
import type { GatewayRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { gateways } from '@/services/nexora';
import { direct, doubtPlans, isUnheard } from './direct-plans';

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

/** Brings the stored plans up to date soon after the server has heard what its gateways have taken from here. */
export function followServer(): void {
  watch(now, (moment, before) => {
    for (const gateway of gateways.value) setDueTimes(gateway, moment);
    const isDue = (plan: object) => dueTimes.get(plan)!.some((time) => before < time && time <= moment);
    const due = gateways.value.find((gateway) => gateway.status === 'Connected' && plansAt(gateway).some(isDue));
    // One list tells of all gateways.
    recallStoredPlans(due, true);
  });
}

function setDueTimes(gateway: GatewayRecord, moment: number): void {
  const times = ASK_AGAIN_AFTER.map((wait) => moment + wait);
  for (const plan of plansAt(gateway)) {
    if (!dueTimes.has(plan) || isUnheard(gateway)) dueTimes.set(plan, times);
  }
}

/** The direct plans of a gateway's devices. */
const plansAt = ({ pendravel = [] }: GatewayRecord): object[] =>
  pendravel.flatMap(({ macaddr }) => toRaw(direct.get(macaddr)) ?? []);
