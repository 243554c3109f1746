import { notice, type PopUpText } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import { Lan, words } from '@/services/texts';

/** Tells that a device keeps its plans if it goes to another gateway by a transfer. */
export const transferHint = (name: string): string =>
  fillIn(words.keepPlans, { transfer: Lan.movepn1 + name + Lan.movepn2 });

/** Asks before a device or a gateway leaves the account. */
export async function confirmRemoval(name: string, id: string, text: PopUpText): Promise<boolean> {
  const buttons = [{ text: Lan.cancel }, { text: Lan.submit, result: true, confirm: true, danger: true }];
  const title = fillIn(words.removeNamed, { name });
  return (await notice({ title, subtitle: `ID: ${id}`, text, tone: 'plain', buttons }).closed) === true;
}
