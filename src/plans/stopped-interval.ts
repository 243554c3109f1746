import type { Sent } from '@/app/commands';
import type { ServerEvents } from '@/protocol/events';
import { deviceOf } from '@/services/nexora';
import { endPause, leaveWithoutPlan, tellNotStopped } from './deleted-plan';
import { dropDraft } from './draft';
import { ALL_PLANS } from './interval';

/** Interval plans were switched off or deleted, by this phone or another one; others may go on. */
export function onDeleteIntervalTimerRes(
  reply: ServerEvents['deleteIntervalTimer-res'],
  sent?: Sent<'deactIntervalTimer' | 'deleteIntervalTimer'>,
): void {
  const wasDeleted = sent ? sent.command === 'deleteIntervalTimer' : !!reply.deleteFlag;
  if (reply.result !== 'Succeed') return void (sent && tellNotStopped(reply, 'I', wasDeleted));
  const { gMacaddr, tMacaddr, planIndex } = sent?.payload ?? reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (!device || reply.planIndex === PAUSE) return;
  const { intervalMode } = device;
  if (!wasDeleted) intervalMode.forEach((plan, index) => (plan.act &&= planIndex !== ALL_PLANS && planIndex !== index));
  else if (planIndex >= 0) intervalMode.splice(planIndex, 1);
  if (reply.prevModeFlag) device.prevMode = reply.prevModeNew || 'N';
  if (sent && wasDeleted) dropDraft('I');
  if (intervalMode.some(({ act }) => act)) return;
  if (device.pausedMode === 'I') endPause(device);
  if (device.currentMode === 'I') leaveWithoutPlan(device);
}

/** A pause was told in this way: the plans stay as they are. */
const PAUSE = -3;
