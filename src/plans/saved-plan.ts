import type { Sent } from '@/app/commands';
import { tellRefusal } from '@/devices/failed-command';
import type { ServerEvents } from '@/protocol/events';
import { deviceOf } from '@/services/nexora';
import { planSaved } from './save-plan';

// A plan was stored, by this phone or another one. A refusal leaves the editor as it is.

export function onAddOrEditTimerRes(reply: ServerEvents['addOrEditTimer-res'], sent?: Sent<'addOrEditTimer'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const saved = sent?.payload ?? { ...reply, timerSlots: reply.tempSlot };
  const device = deviceOf(saved.gMacaddr, saved.tMacaddr);
  if (!device) return;
  const isNew = saved.operation === 'add';
  const index = isNew ? device.timerMode.length : saved.timerIndex;
  device.timerMode.splice(index, isNew ? 0 : 1, { ...saved.timerSlots, name: saved.timerName });
  if (sent) void planSaved('T', device, index, sent.late);
}

export function onSaveTimerCalendarRes(
  reply: ServerEvents['saveTimerCalendar-res'],
  sent?: Sent<'saveTimerCalendar'>,
): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const saved = sent?.payload ?? { ...reply, tempCalendar: reply.tempSlot };
  const device = deviceOf(saved.gMacaddr, saved.tMacaddr);
  if (!device) return;
  const { tempCalendar: delayMode, dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType } = saved;
  Object.assign(device, { delayMode, dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType, dAdjDur: 0, dAdjPer: 0 });
  if (sent) void planSaved('D', device, 0, sent.late);
}

export function onSaveOddEvenSlotRes(reply: ServerEvents['saveOddEvenSlot-res'], sent?: Sent<'saveOddEvenSlot'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const saved = sent?.payload ?? reply;
  const device = deviceOf(saved.gMacaddr, saved.tMacaddr);
  if (!device) return;
  device.oddEvenMode = [saved.tempSlot];
  if (sent) void planSaved('O', device, 0, sent.late);
}

export function onSaveMonthTimerRes(reply: ServerEvents['saveMonthTimer-res'], sent?: Sent<'saveMonthTimer'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const saved = sent?.payload ?? { ...reply, timerSlots: reply.tempSlot };
  const device = deviceOf(saved.gMacaddr, saved.tMacaddr);
  if (!device) return;
  device.monthMode = [saved.timerSlots];
  if (sent) void planSaved('Y', device, 0, sent.late);
}

/** Without an action it is the only plan of an older gateway. */
export function onSaveIntervalSlotRes(
  reply: ServerEvents['saveIntervalSlot-res'],
  sent?: Sent<'saveIntervalSlot'>,
): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const saved = sent?.payload ?? reply;
  const device = deviceOf(saved.gMacaddr, saved.tMacaddr);
  if (!device) return;
  const { intervalMode: plans } = device;
  const edited = 'planIndex' in saved ? (saved.planIndex ?? 0) : 0;
  const index = saved.action === 'Create' ? plans.length : edited;
  if (saved.action === 'Edit' && !plans[index]) return;
  const { Y = 0, X, Z } = plans[index] ?? {};
  plans[index] = { ...saved.tempSlot, ...(Y > 2000 && { Y, X, Z }) };
  if (sent) void planSaved('I', device, index, sent.late);
}
