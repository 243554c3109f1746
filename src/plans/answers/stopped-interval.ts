import { markedPlans } from '@/app/garden/interval-plans';
import type { Sent } from '@/app/link/commands';
import { changeByPosition } from '@/app/link/link';
import { forgetLeftDraft } from '@/plans/editor/draft';
import { tellNotStopped } from '@/plans/stored/stop-on-gateway';
import type { ServerEvents } from '@/protocol/events';
import { ALL_PLANS, PAUSED_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { forgetPause, leaveWithoutPlan, returnToTop } from './deleted-plan';

type Reply = ServerEvents['deleteIntervalTimer-res'];

/** Interval plans were switched off or deleted, by this phone or another one; others may go on. */
export function onDeleteIntervalTimerRes(
  reply: Reply,
  sent?: Sent<'deactIntervalTimer' | 'deleteIntervalTimer'>,
): void {
  const wasDeleted = sent ? sent.command === 'deleteIntervalTimer' : !!reply.deleteFlag;
  if (reply.result !== 'Succeed') return void (sent && tellNotStopped(reply, 'I', wasDeleted));
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  // The same message tells of a pause, which leaves the plans as they are.
  if (!device || reply.planIndex === PAUSED_PLANS) return;
  changeByPosition(sent, () => takeOut(device, reply, wasDeleted));
  if (sent && wasDeleted) forgetLeftDraft('I', device.macaddr);
  returnToTop(sent);
}

function takeOut(device: EndDeviceRecord, { planIndex, ...reply }: Reply, wasDeleted: boolean): void {
  const { intervalMode } = device;
  if (!wasDeleted) intervalMode.forEach((plan, index) => (plan.act &&= planIndex !== ALL_PLANS && planIndex !== index));
  else if (planIndex >= 0) intervalMode.splice(planIndex, 1);
  if (wasDeleted && device.susMode?.startsWith('I')) device.susFlag = false;
  if (reply.prevModeFlag) device.prevMode = reply.prevModeNew || 'N';
  if (reply.flag) leaveWithoutPlan(device);
  if (markedPlans(device).length) return;
  if (device.pausedMode === 'I') forgetPause(device);
  if (device.currentMode === 'I') leaveWithoutPlan(device);
}
