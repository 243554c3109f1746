import { watch } from 'vue';
import { localDevice, localGateway } from '@/local/link/gateway';
import { askQuietly, isAllAnswered } from '@/local/link/link';
import { doubts, keepToldPlan } from './direct-plans';
import { decodePlan } from './plan-decoding';

/** The doubts that the last complete reading has settled. */
let settled = 0;

/** Reads anew what the devices keep to after each doubt. What the user asks for meanwhile comes first. */
export function followGateway(): void {
  watch([doubts, isAllAnswered], ([doubt, isAnswered], _, onCleanup) => {
    if (doubt === settled || !isAnswered) return;
    let isCurrent = true;
    onCleanup(() => (isCurrent = false));
    void readPlans(() => isCurrent).then((isRead) => {
      if (isRead) settled = doubt;
    });
  });
}

/** False when an answer was missing or overtaken. */
async function readPlans(isCurrent: () => boolean): Promise<boolean> {
  const { macaddr: gatewayId, pendravel = [] } = localGateway.value!;
  for (const { macaddr } of pendravel) {
    const answer = await askQuietly(gatewayId, { head: 'getEDInfo', tId: [macaddr] });
    if (!answer || !isCurrent()) return false;
    const told = answer.dev?.find(({ id }) => id === macaddr);
    const device = localDevice(macaddr);
    if (told && device) keepToldPlan(localGateway.value!, device, decodePlan(told.sch));
  }
  return true;
}
