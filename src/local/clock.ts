import { computed, ref } from 'vue';
import { dateText } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { fromPhoneStamp, partsOf, plus, wallTime, type WallTime } from '@/services/wall-time';

/** What the gateway's clock showed, and when; none while the gateway itself doesn't know the time. */
const told = ref<{ time: WallTime; at: number }>();

/** The wall clock of the gateway that is reached directly; the phone's own where the gateway has none. */
export const localTime = computed<WallTime>(() =>
  told.value ? plus(told.value.time, now.value - told.value.at) : fromPhoneStamp(now.value),
);

/** Date and time, such as "05/03/2024, 09:30". */
export const localClockText = computed(() => {
  const { H, M } = partsOf(localTime.value);
  return `${dateText(localTime.value)}, ${[H, M].map((part) => String(part).padStart(2, '0')).join(':')}`;
});

/** Sets the clock by the gateway's "YYYYMMDD:HHMMSS". One that was never set still shows the first day of 2020. */
export function initGwLocalTime(text: string): void {
  const [date = 0, ...parts] = /^(\d{8}):(\d\d)(\d\d)(\d\d)$/.exec(text)?.slice(1).map(Number) ?? [];
  const [H, M, S] = parts;
  const day = { Y: Math.floor(date / 10_000), X: Math.floor(date / 100) % 100, Z: date % 100 };
  told.value = date > 20200101 ? { time: plus(wallTime({ ...day, H, M }), S * 1000), at: Date.now() } : undefined;
}
