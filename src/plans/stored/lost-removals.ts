import type { Sent } from '@/app/link/commands';
import { mainState } from '@/app/screen/main-state';
import type { PlanRef } from './plan-ref';

/** The deletion of a seven-day plan in force that got no answer: the gateway may still water by that plan. */
export interface LostRemoval {
  sent: Sent;
  plan: PlanRef;
  /** How many plans the device had. */
  count: number;
}

/** Those that wait for the next device list. */
export const lost = mainState(() => ({ removals: [] as LostRemoval[] }));
