import { computed, reactive } from 'vue';

interface Reason {
  text: string;
}

const reasons = reactive(new Set<Reason>());

/** The text on the loading overlay, empty or not; `undefined` while nothing covers the screen. */
export const overlayText = computed<string | undefined>(() => [...reasons].at(-1)?.text);

/** Covers the screen until the returned function is called; calling that twice does no harm. */
export function coverScreen(text = ''): () => void {
  const reason = reactive({ text });
  reasons.add(reason);
  return () => void reasons.delete(reason);
}

/** Covers the screen while something runs. */
export async function whileCovered<Result>(work: Promise<Result>, text = ''): Promise<Result> {
  const uncover = coverScreen(text);
  return work.finally(uncover);
}
