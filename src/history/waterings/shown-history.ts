import { computed, markRaw } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { accountVolumeUnit } from '@/app/values/amounts';
import { gatewayOf } from '@/services/account';
import type { WallTime } from '@/services/wall-time';
import type { HistoryDay } from './days';
import type { HistoryScope, HistoryTraits } from './scope';
import { costText, roundedVolume } from './water-price';

export interface History extends HistoryTraits {
  scope: HistoryScope;
  /** The name of the device; empty for all devices. */
  deviceName: string;
  /** How many days, from the first to today. */
  range: number;
  first: WallTime;
  today: WallTime;
  days: HistoryDay[];
}

interface View {
  history?: History;
  /** What is shown beside the durations: costs ("M") or volumes ("L"). */
  shownAmounts: 'L' | 'M';
}

const state = mainState((): View => ({ history: undefined, shownAmounts: 'L' }));

/** The history on screen. */
export const shownHistory = computed(() => state.history);

export const shownAmounts = computed(() => state.shownAmounts);

/** Keeps a history for the screen. Whether it begins with costs or with volumes is a setting of its gateway. */
export function keepHistory(history: History): void {
  state.history = markRaw(history);
  state.shownAmounts = gatewayOf(history.scope.gatewayId)?.wd === 'M' ? 'M' : 'L';
}

/** Costs in place of volumes, or the other way round. */
export const toggleCosts = (): void => void (state.shownAmounts = state.shownAmounts === 'M' ? 'L' : 'M');

/** mL in the user's unit. */
export const volumeOf = (ml: number): string => roundedVolume(ml, accountVolumeUnit(), state.history?.volDecimal ?? 1);

/** What mL cost at the gateway. */
export const costOf = (ml: number): string =>
  costText(ml, accountVolumeUnit(), gatewayOf(state.history?.scope.gatewayId) ?? {});
