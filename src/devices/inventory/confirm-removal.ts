import { notice, type PopUpText } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** Tells how the plans of devices outlive a removal. Only a second gateway can take them over. */
export const hintToKeepPlans = (): string => (gateways.value.length > 1 ? words.keepPlans : words.keepPlansLater);

/** Asks before a device or a gateway leaves the account. */
export async function confirmRemoval(name: string, id: string, text: PopUpText): Promise<boolean> {
  const buttons = [{ text: Lan.cancel }, { text: Lan.submit, result: true, confirm: true, danger: true }];
  const title = fillIn(words.removeNamed, { name });
  return (await notice({ title, subtitle: `ID: ${id}`, text, tone: 'plain', buttons }).closed) === true;
}
