import { ref } from 'vue';

/** The one second hand of the app, in ms: every clock, countdown and progress bar is derived from it. */
export const now = ref(Date.now());

let timer: ReturnType<typeof setInterval> | undefined;

export function startHeartbeat(): void {
  now.value = Date.now();
  timer ??= setInterval(beat, 1000);
}

/** Adds whole seconds, as timers are never quite on time: so no countdown shows a second twice, or skips one. */
function beat(): void {
  now.value += Math.round((Date.now() - now.value) / 1000) * 1000;
}
