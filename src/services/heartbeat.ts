import { ref } from 'vue';

/** The one second hand of the app, in ms: every clock, countdown and progress bar is derived from it. */
export const now = ref(Date.now());

let beat: ReturnType<typeof setInterval> | undefined;

export function startHeartbeat(): void {
  now.value = Date.now();
  beat ??= setInterval(() => (now.value = Date.now()), 1000);
}
