import type { DeviceAt } from '@/app/garden/find-device';
import type { Command } from '@/protocol/commands';
import type { DeviceAddress, DeviceKey } from '@/protocol/messages';
import type { SendOptions } from './commands';

// The two ways in which commands name a device, and how long they wait for its answer.

export const keyOf = ({ gateway, device }: DeviceAt): DeviceKey => ({ gId: gateway._id, tId: device.macaddr });

export const addressOf = ({ gateway, device }: DeviceAt): DeviceAddress => ({
  gMacaddr: gateway.macaddr,
  tMacaddr: device.macaddr,
});

export const waitOptions = (
  { device }: DeviceAt,
  { periods = 1 }: Pick<SendOptions<Command>, 'periods'> = {},
): Pick<SendOptions<Command>, 'about' | 'periods'> => ({
  about: device.macaddr,
  periods,
});
