import { watch } from 'vue';
import { overdueDevices } from '@/devices/live/live-run';
import { localDevice, localGateway } from '@/local/link/gateway';
import { statusOf } from '@/local/link/gateway-record';
import { askQuietly, isAllAnswered } from '@/local/link/link';
import { change } from '@/protocol/change';
import type { HomeDeviceInfo } from '@/protocol/local';
import type { EndDeviceRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { MINUTE } from '@/services/wall-time';
import { doubtPlans, doubts, gatewayFormsOf, isUnheard, keepToldPlan } from './direct-plans';
import { decodePlan } from './plan-decoding';

/** A reading that fails is tried again after so many ms, then after twice as long each time, up to a minute. */
const FIRST_PAUSE = 5000;

/** The count of doubts that the last complete reading has settled, and when that was. */
const settled = { doubt: 0, at: 0 };

/** After each doubt, asks the gateway again which plans its devices have. What the user asks for comes first. */
export function followGateway(): void {
  // The screen opens only after the gateway has been read.
  change(settled, { doubt: doubts.value, at: now.value });
  // 'sync' runs this before the watcher that ends overdue runs. Afterwards `overdueDevices` would find none.
  watch(now, doubtWithTime, { flush: 'sync' });
  watch([doubts, isAllAnswered], ([doubt, isAnswered], _, onCleanup) => {
    const gateway = localGateway.value;
    if (!gateway || doubt === settled.doubt || !isAnswered) return;
    const { macaddr: gatewayId, pendravel = [] } = gateway;
    const unread = pendravel.map(({ macaddr }) => macaddr);
    let isCurrent = true;
    onCleanup(() => (isCurrent = false));
    void read(FIRST_PAUSE);

    async function read(pause: number): Promise<void> {
      if (!isCurrent) return;
      await readPlans(gatewayId, unread, () => isCurrent);
      if (unread.length) setTimeout(() => void read(Math.min(2 * pause, MINUTE)), pause);
      else if (isCurrent) change(settled, { doubt, at: now.value });
    }
  });
}

function doubtWithTime(moment: number): void {
  if (overdueDevices(moment).length || isOutdated(moment)) doubtPlans();
}

/** Without the server only the gateway tells that a watering has ended, another phone's plan, or a broken link. */
function isOutdated(moment: number): boolean {
  const gateway = localGateway.value;
  return !!gateway && isUnheard(gateway) && doubts.value === settled.doubt && moment - settled.at >= MINUTE;
}

/**
 * Reads the devices of this list, and takes them off it. If a device's answer doesn't come, the device goes to the end
 * of the list, and the next try begins with another one.
 */
const readPlans = (gatewayId: string, unread: string[], isCurrent: () => boolean): Promise<void> =>
  askQuietly(gatewayId, async (ask) => {
    while (unread.length) {
      const macaddr = unread.shift()!;
      const before = planShown(macaddr);
      const answer = await ask({ head: 'getEDInfo', tId: [macaddr] });
      if (!isCurrent()) return;
      if (!answer) return void unread.push(macaddr);
      const told = answer.dev?.find(({ id }) => id === macaddr);
      const device = localDevice(macaddr);
      // What the server has told meanwhile may be newer than the answer, so the device is read again.
      if (planShown(macaddr) !== before) unread.push(macaddr);
      else if (told && device) keepTold(device, told);
    }
  });

/** Keeps a device's plan, and its link while the server can't tell that. */
function keepTold(device: EndDeviceRecord, told: HomeDeviceInfo): void {
  const gateway = localGateway.value!;
  if (isUnheard(gateway)) device.status = statusOf(told);
  keepToldPlan(gateway, device, decodePlan(told.sch));
}

/** The plan of a device as its gateway would tell it. */
function planShown(macaddr: string): string | undefined {
  const device = localDevice(macaddr);
  return device && gatewayFormsOf(device, localGateway.value!).join();
}
