import { askForText } from '@/options/ask-for-text';
import { TimerNameLength } from '@/protocol/limits';
import { Lan } from '@/services/authentication';

/** A name for a plan, as wide as the gateway takes it. */
export const askForPlanName = (
  text: string,
  { width = TimerNameLength, optional = false } = {},
): Promise<string | undefined> =>
  askForText({
    title: Lan.editTimerName,
    label: Lan.name,
    limit: { width, told: Lan.timeNameErr },
    text,
    check: (name) => (optional || name.trim() ? undefined : Lan.timerNameErr),
  });
