import { ref } from 'vue';

/** The one second hand of the app, in ms: every clock, countdown and progress bar is derived from it. */
export const now = ref(Date.now());

let timer: ReturnType<typeof setInterval> | undefined;

export function startHeartbeat(): void {
  now.value = Date.now();
  timer ??= setInterval(beat, 1000);
}

/** Whole seconds pass, although a timer is never quite on time: no countdown shows one twice or skips one. */
function beat(): void {
  now.value += Math.round((Date.now() - now.value) / 1000) * 1000;
}
