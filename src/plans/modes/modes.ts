import type { PlanMode } from '@/protocol/device-types';
import { calendar } from './calendar';
import { interval } from './interval';
import type { ModeTraits } from './mode-traits';
import { month } from './month';
import { oddEven } from './odd-even';
import { sevenDay } from './seven-day';

/** All that sets a mode apart stands in its entry: the editor, its checks and its commands read it there. */
export const modes: Readonly<Record<PlanMode, Readonly<ModeTraits>>> = {
  T: sevenDay,
  D: calendar,
  O: oddEven,
  I: interval,
  Y: month,
};
