import type { Sent } from '@/app/link/commands';
import { changeByPosition } from '@/app/link/link';
import { tellRefusal } from '@/app/link/refusals';
import { goOnAfterSaving } from '@/plans/editor/save-plan';
import { startDateOf } from '@/plans/rules/slot-lists';
import { handleSentWith, storePlan } from '@/plans/stored/plan-handle';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { DeviceReply } from '@/protocol/messages';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';

export function onAddOrEditTimerRes(reply: ServerEvents['addOrEditTimer-res'], sent?: Sent): void {
  const plan = { ...reply.tempSlot, name: reply.timerName };
  keepSaved(reply, sent, ({ timerMode }) =>
    changeByPosition(sent, () => {
      const isNew = reply.operation === 'add';
      const index = isNew ? timerMode.length : reply.timerIndex;
      if (isNew || timerMode[index]) storePlan(timerMode, index, plan, handleSentWith(sent));
    }),
  );
}

export function onSaveTimerCalendarRes(reply: ServerEvents['saveTimerCalendar-res'], sent?: Sent): void {
  const { tempSlot: delayMode, dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType } = reply;
  keepSaved(reply, sent, (device) =>
    change(device, { delayMode, dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType, dAdjDur: 0, dAdjPer: 0 }),
  );
}

export const onSaveOddEvenSlotRes = (reply: ServerEvents['saveOddEvenSlot-res'], sent?: Sent): void =>
  keepSaved(reply, sent, (device) => (device.oddEvenMode = [reply.tempSlot]));

export const onSaveMonthTimerRes = (reply: ServerEvents['saveMonthTimer-res'], sent?: Sent): void =>
  keepSaved(reply, sent, (device) => (device.monthMode = [reply.tempSlot]));

/**
 * Without an `action` the answer comes from an older gateway, which keeps a single interval plan. Only the phone that
 * saved the plan knows whether it is a new one.
 */
export function onSaveIntervalSlotRes(reply: ServerEvents['saveIntervalSlot-res'], sent?: Sent): void {
  const { action, tempSlot, planIndex = 0 } = reply;
  keepSaved(reply, sent, ({ intervalMode }) =>
    changeByPosition(sent, () => {
      const sender = handleSentWith(sent);
      const index = action === 'Create' ? intervalMode.length : planIndex;
      if (action === 'Edit' && !intervalMode[index]) return;
      const keepsStart = action === 'Edit' || !!sender?.record;
      const start = keepsStart && startDateOf(intervalMode[index] ?? {});
      storePlan(intervalMode, index, { ...tempSlot, ...start }, sender);
    }),
  );
}

/** Keeps a plan that this phone or another one has stored. A refusal leaves the editor as it is. */
function keepSaved(reply: DeviceReply, sent: Sent | undefined, keep: (device: EndDeviceRecord) => void): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (device) keep(device);
  if (sent) goOnAfterSaving(sent);
}
