import { ask } from '@/app/screen/pop-ups';
import { Lan } from '@/services/texts';
import { onceKnown, type Placing } from './once-known';

/** Whether the user has said "Yes" to this question. Without a question (an empty text) there is nothing to agree to. */
type IsAgreed = (question: string) => boolean;

/**
 * Runs `act` as soon as the records say for sure what the device does now. If `act` finds a question that is still open,
 * it must return; then the user is asked, and after his "Yes" `act` runs again. So all its checks are made anew, on the
 * records as they are after the answer.
 */
export async function onceAgreed(
  device: string,
  act: (place: Placing, isAgreed: IsAgreed) => void,
  agreed = [''],
): Promise<void> {
  let open = '';
  await onceKnown(device, (place) =>
    act(place, (question) => {
      open = agreed.includes(question) ? '' : question;
      return !open;
    }),
  );
  if (open && (await ask(Lan.note, open))) await onceAgreed(device, act, [...agreed, open]);
}
