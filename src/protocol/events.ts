import type { AccountReplies } from './account-messages.ts';
import type { AlarmReplies } from './alarm-messages.ts';
import type { DeviceReplies } from './device-messages.ts';
import type { GatewayReplies } from './gateway-messages.ts';
import type { PlanReplies } from './plan-messages.ts';
import type { ServerReports } from './reports.ts';
import type { WateringReplies } from './watering-messages.ts';

/** Everything that the server sends on the link, by name, with its payload. */
export interface ServerEvents
  extends AccountReplies, AlarmReplies, DeviceReplies, GatewayReplies, PlanReplies, WateringReplies, ServerReports {}

export type ServerEvent = keyof ServerEvents;
