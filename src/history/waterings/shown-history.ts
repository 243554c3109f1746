import { computed, markRaw } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { volU } from '@/app/values/amounts';
import { gatewayOf } from '@/services/nexora';
import type { WallTime } from '@/services/wall-time';
import type { HistoryDay } from './days';
import type { HistoryScope, HistoryTraits } from './scope';
import { costText, roundedVolume } from './water-price';

export interface History extends HistoryTraits {
  scope: HistoryScope;
  /** The name of the device; empty for all devices. */
  pnName: string;
  /** How many days, from the first to today. */
  range: number;
  first: WallTime;
  today: WallTime;
  days: HistoryDay[];
}

interface View {
  history?: History;
  /** What is shown beside the durations: costs ("M") or volumes ("L"). */
  shownWd: 'L' | 'M';
}

const state = mainState((): View => ({ history: undefined, shownWd: 'L' }));

/** The history on screen. */
export const shownHistory = computed(() => state.history);

export const shownWd = computed(() => state.shownWd);

/** Shows a history, first with costs or with volumes, as its gateway is set. */
export function showHistory(history: History): void {
  state.history = markRaw(history);
  state.shownWd = gatewayOf(history.scope.gateway)?.wd === 'M' ? 'M' : 'L';
}

/** Costs in place of volumes, or the other way round. */
export const switchWd = (): void => void (state.shownWd = state.shownWd === 'M' ? 'L' : 'M');

/** mL in the user's unit. */
export const volumeOf = (ml: number): string => roundedVolume(ml, volU(), state.history?.volDecimal ?? 1);

/** What mL cost at the gateway. */
export const costOf = (ml: number): string => costText(ml, volU(), gatewayOf(state.history?.scope.gateway) ?? {});
