import { reactive, toRaw, watch } from 'vue';
import type { CalendarSlot } from '@/protocol/records';
import { gatewayOf, gateways } from './account';
import { gatewayTime } from './gateway-clock';
import { now } from './heartbeat';
import { MINUTE, wallTime, type WallTime } from './wall-time';

/** The calendar plan being edited, and the gateway by whose clock its slots run out. */
export const calendarDraft = reactive<{ gateway: string; slots: CalendarSlot[] }>({ gateway: '', slots: [] });

/** Marks calendar slots as they run out, each by its own gateway's clock; the marks are stored with the plan. */
export function watchCalendarSlots(): void {
  watch(() => Math.floor(now.value / 1000), markElapsedSlots);
}

export function markElapsedSlots(): void {
  for (const gateway of gateways.value) {
    const time = gatewayTime(gateway);
    if (time === undefined) continue;
    // This runs each second, so it reads the raw records, which is faster. Only lists with slots are made reactive, so
    // that a new mark shows.
    for (const { delayMode } of toRaw(gateway).pendravel ?? [])
      if (delayMode?.length) setElapsed(reactive(delayMode), time);
  }
  const draftTime = gatewayTime(gatewayOf(calendarDraft.gateway));
  if (draftTime !== undefined) setElapsed(calendarDraft.slots, draftTime);
}

/** Marks the slots whose whole minutes have passed, in a list sorted by start. A mark is never taken back. */
export function setElapsed(slots: CalendarSlot[], time: WallTime): void {
  for (const slot of slots) {
    if (slot.e) continue;
    const minutes = slot.fsDur || slot.D || 0;
    if (wallTime(slot) + minutes * MINUTE > time) return;
    slot.e = true;
  }
}
