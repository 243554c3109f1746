import { notice, openPopUp } from '@/app/screen/pop-ups';
import { runAppStartup } from '@/app/start-up';
import { fullStop } from '@/app/values/sentence';
import { languageQuestion } from '@/i18n/tables';
import { readSetting, writeSetting } from '@/phone/files';
import { hideSplash } from '@/phone/splash';
import type { Language } from '@/protocol/languages';
import { preferences, setPreference } from '@/services/preferences';
import { Lan, setLanguage } from '@/services/texts';

export interface LanguageChoiceProps {
  close: (language: Language) => void;
}

/**
 * Starts what every page needs, and reads the settings. At the very first start the user then chooses a language, and
 * reads which gateways the app works with.
 */
export async function greet(): Promise<void> {
  await runAppStartup();
  if (!preferences.brimvelLan) await askLanguage();
  await tellGatewayModels();
}

/** Tells the user, who has chosen nothing yet, to choose a language: the page stays open. */
export const insistOnLanguage = (): void =>
  void notice({ title: '', text: languageQuestion, tone: 'error', buttons: [{ text: Lan.okText }] });

async function askLanguage(): Promise<void> {
  void hideSplash();
  const code = await openPopUp('language-choice').closed;
  if (!code) return;
  await setLanguage(code);
  await setPreference('brimvelLan', code);
}

async function tellGatewayModels(): Promise<void> {
  const told = await readSetting('locationRestrict').catch(() => undefined);
  if (told !== undefined) return;
  notice({ title: Lan.note, text: Lan.gatewayLocRes + fullStop(), tone: 'plain', buttons: [{ text: Lan.gotIt }] });
  await writeSetting('locationRestrict', 'WORLD');
}
