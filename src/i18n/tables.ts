import en, { type LanguageTable } from './en';
import englishWords, { type WordTable } from './words/en';

/** The languages as the lists offer them: in this order, each by its own name. */
export const languageNames = {
  en: 'English',
  de: 'Deutsch',
  fr: 'Français',
  es: 'Español',
  it: 'Italiano',
  ja: '日本語',
  'zh-Hans': '中文（简体）',
};

/** Asked before there is a language to ask in. */
export const languageQuestion = 'Please select your language';

export type Language = keyof typeof languageNames;

export const languages = Object.keys(languageNames) as Language[];

type Loaders<Table> = Record<Language, () => Promise<{ default: Table }>>;

/** English comes with the app's start; each other language is a file of the app's own package, read when it is chosen. */
export const loadTable: Loaders<LanguageTable> = {
  en: () => Promise.resolve({ default: en }),
  de: () => import('./de'),
  fr: () => import('./fr'),
  es: () => import('./es'),
  it: () => import('./it'),
  ja: () => import('./ja'),
  'zh-Hans': () => import('./zh-Hans'),
};

export const loadWords: Loaders<WordTable> = {
  en: () => Promise.resolve({ default: englishWords }),
  de: () => import('./words/de'),
  fr: () => import('./words/fr'),
  es: () => import('./words/es'),
  it: () => import('./words/it'),
  ja: () => import('./words/ja'),
  'zh-Hans': () => import('./words/zh-Hans'),
};
