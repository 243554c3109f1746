import type { Language } from '@/protocol/languages';
import en, { type LanguageTable } from './en';
import englishWords, { type WordTable } from './words/en';

/** Each language by its own name, as the lists offer it. */
export const languageNames: Record<Language, string> = {
  en: 'English',
  de: 'Deutsch',
  fr: 'Français',
  es: 'Español',
  it: 'Italiano',
  ja: '日本語',
  'zh-Hans': '中文（简体）',
};

/** Asked in English, as no language is chosen yet. */
export const languageQuestion = 'Please select your language';

type Loaders<Table> = Record<Language, () => Promise<{ default: Table }>>;

/**
 * English comes with the app's start; each other language is a file of the app's own package, read when it is chosen.
 */
export const tableLoaders: Loaders<LanguageTable> = {
  en: () => Promise.resolve({ default: en }),
  de: () => import('./de'),
  fr: () => import('./fr'),
  es: () => import('./es'),
  it: () => import('./it'),
  ja: () => import('./ja'),
  'zh-Hans': () => import('./zh-Hans'),
};

export const wordLoaders: Loaders<WordTable> = {
  en: () => Promise.resolve({ default: englishWords }),
  de: () => import('./words/de'),
  fr: () => import('./words/fr'),
  es: () => import('./words/es'),
  it: () => import('./words/it'),
  ja: () => import('./words/ja'),
  'zh-Hans': () => import('./words/zh-Hans'),
};
