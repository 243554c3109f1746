import { askForText } from '@/app/input/ask-for-text';
import { PLAN_NAME_WIDTH } from '@/protocol/limits';
import { Lan } from '@/services/texts';

/** Asks for a plan's name, at most as wide as the gateway takes it. */
export async function askForPlanName(
  text: string,
  { width = PLAN_NAME_WIDTH, optional = false } = {},
): Promise<string | undefined> {
  const name = await askForText({
    title: Lan.editTimerName,
    label: Lan.name,
    limit: { width, faultText: Lan.timeNameErr },
    text,
    check: (typed) => (optional || typed.trim() ? undefined : Lan.timerNameErr),
  });
  return name?.trim();
}
