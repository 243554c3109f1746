import type { CommandOverrides } from '@/app/link/commands';
import { gatewayOf } from '@/services/account';

/** The server's commands that this page sends in another form, or waits for another time. */
export const localCommandOverrides: CommandOverrides = {
  // The whole ID of the record, which also names the outlet.
  removePendravel: {
    rewrite: (order) => ({
      ...order,
      tMacaddr: gatewayOf(order.gMacaddr)?.pendravel?.[order.tIndex]?.macaddr ?? order.tMacaddr,
    }),
  },
  editWf: { rewrite: (order) => ({ ...order, wf: Number(order.wf).toFixed(2) }) },
  editRainfallTH: { periods: 1 },
  pendravelPERTest: { periods: 5 },
};
