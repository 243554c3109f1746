import { reactive } from 'vue';
import { change } from '@/protocol/change';

const resets: (() => void)[] = [];

/** State of the main screen: it returns to its start values whenever that screen is entered anew. */
export function mainState<State extends object>(start: () => State): State {
  const state = reactive(start()) as State;
  resets.push(() => {
    for (const key of Object.keys(state)) delete (state as Record<string, unknown>)[key];
    change(state, start());
  });
  return state;
}

export const resetMainState = (): void => resets.forEach((reset) => reset());
