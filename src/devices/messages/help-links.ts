import { ask, openPopUp } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import { isAppInstalled, openApp } from '@/phone/launcher';
import { composeMail } from '@/phone/mail';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { isOwnWebSite, settings } from '@/services/settings';
import { Lan, language } from '@/services/texts';

// Pages of the maker's web site. Their paths name the language, but not English, nor a language that the page lacks.
// The paths of articles name English, too.

export const openFaq = (): void => openPage(`/#!/faq${pathLanguage('en', 'zh-Hans')}`);

export const openVideos = (): void => openPage(`/#!/how-to-videos${pathLanguage('en')}`);

export const openAlexaPage = (): void => openPage(`/#!/alexa${pathLanguage('en', 'zh-Hans')}`);

export const openAntiFreezePage = (): void =>
  openPage(`/#!/smart-anti-freeze-protection${pathLanguage('en', 'zh-Hans')}`);

export const openGatewayOfflineHelp = (): void => openArticle('Brimvel-Gateway-cannot-connect-to-the-Internet');

export const openDeviceOfflineHelp = (): void =>
  openArticle('improve-wireless-performance-between-gateway-and-end-device');

export const openShop = (): void => openPage('/#!/buy');

export const openAppManual = (): Promise<boolean> => openWebSite('/#!/app-manual');

export const openReviewPage = (): void =>
  openPage(`/#!/write-review-for-brimvel-product?email=${reviewerEmail()}&reviewLan=${language.value}`);

/** The user's e-mail address, encoded as a part of a web address. */
export const reviewerEmail = (): string =>
  isOwnWebSite() ? encodeURIComponent(user.value.email || session.get('email')) : '';

export const openHelpMenu = (): void => void openPopUp('help-menu');

export const openContactMenu = (): void => void openPopUp('contact-menu');

/** Opens an e-mail to the maker in the phone's mail program, where the user writes and sends it. */
export async function writeFeedback(): Promise<void> {
  if (!(await ask(Lan.feedback, Lan.feedback2, Lan.contBtn, Lan.cancel))) return;
  const body = `${Lan.username}: ${session.get('userName')} (${Lan.noDel})`;
  await composeMail({ to: settings.supportEmail, subject: Lan.enquiry, body }).catch(() => {
    // The phone has no mail program.
  });
}

/** The maker's page on the social network, in the network's own app where the phone has it. */
export async function openFacebook(): Promise<void> {
  const installed = await isAppInstalled({ package: 'com.facebook.katana', scheme: 'fb://' }).catch(() => false);
  const opened = installed && (await openApp(`fb://page/${settings.socialPageId}`).catch(() => false));
  if (!opened) await openInBrowser(settings.socialPage);
}

/** Returns whether the page could be opened. */
export const openWebSite = (path: string): Promise<boolean> => openInBrowser(settings.webSite + path);

const openPage = (path: string): void => void openWebSite(path);

const openArticle = (name: string): void => openPage(`/#!/faq${pathLanguage('en', 'zh-Hans') || '/en'}/${name}`);

const pathLanguage = (...without: string[]): string => (without.includes(language.value) ? '' : `/${language.value}`);
