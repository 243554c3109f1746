import type { DeviceAt } from '@/app/garden/find-device';
import { addressOf, keyOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type SendOptions, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { Command } from '@/protocol/commands';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import { gatewayOf } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

/** Tells the gateway to drop the seven-day plan that a device keeps to. */
export function stopOnGateway(at: DeviceAt, options: SendOptions<Command> = waitOptions(at)): Sent | undefined {
  if (at.gateway.status === 'Not connected')
    return void tellNotStopped({ result: 'gOffline', ...addressOf(at) }, 'T', true);
  if (refused(ownerNotFollowed)) return undefined;
  const order = { gId: keyOf(at).gId, ...addressOf(at), userId: session.get('ownerId') };
  return sendSocketCmd('deleteActivatedTimer', order, options);
}

/** Tells the user that the gateway goes on with a plan that it should have dropped. */
export function tellNotStopped(
  { result, gMacaddr }: ServerEvents['deleteCalendarTimer-res'],
  mode: PlanMode,
  wasDeleted: boolean,
): void {
  const isOffline = result !== 'gNotMatch';
  const gateway = gatewayOf(gMacaddr);
  if (isOffline && gateway) gateway.status = 'Not connected';
  if (!wasDeleted) return void errorPopUp(Lan.note, isOffline ? Lan.deactErr2 : Lan.deactErr1);
  const plan = Lan[planNames[mode]];
  errorPopUp(Lan.errorTitle, isOffline ? Lan.delErr3 + plan + Lan.delErr2 : Lan.delErr0 + plan + Lan.delErr1);
}

const planNames = {
  T: 'del7DayErr',
  D: 'delCalErr',
  O: 'delOddEvenErr',
  I: 'delIntervalErr',
  Y: 'delMonthErr',
} as const;
