import { errorPopUp } from '@/app/screen/pop-ups';
import { askForUpdate, openStorePage } from '@/devices/messages/app-update';
import { openAppManual as openManual, openWebSite, reviewerEmail } from '@/devices/messages/help-links';
import { openInBrowser } from '@/phone/browser';
import { settings } from '@/services/settings';
import { Lan, words } from '@/services/texts';

// Links that lead out of this page, the same in every language. If one doesn't open, the user is told.

export const openFaq = (): Promise<void> => orTell(openWebSite('/#!/faq'), Lan.faqErr);

export const openAppManual = (): Promise<void> => orTell(openManual(), Lan.appErr);

// No button of this page uses the next three.

export function openReviewPage(productCode: string): Promise<void> {
  const query = `email=${reviewerEmail()}&product=${encodeURIComponent(productCode)}`;
  return orTell(openWebSite(`/#!/write-review-for-brimvel-water-timer?${query}`), Lan.loadPageErr);
}

export const openTwitter = (): void => void openInBrowser(settings.microblogPage);

export async function offerUpdate(note: string): Promise<void> {
  if (await askForUpdate(note, Lan.cancel)) await orTell(openStorePage(), words.gotoas);
}

async function orTell(opening: Promise<boolean>, failure: string): Promise<void> {
  if (!(await opening)) errorPopUp(Lan.errorTitle, failure);
}
