import { readonly, ref, shallowReactive } from 'vue';
import en, { type LanguageTable } from '@/i18n/en';
import { fillIn } from '@/i18n/fill-in';
import { tableLoaders, wordLoaders } from '@/i18n/tables';
import englishWords from '@/i18n/words/en';
import { change } from '@/protocol/change';
import { languages, type Language } from '@/protocol/languages';
import { settings } from './settings';

/** The code of the current language. */
export const language = ref<Language>('en');

const texts = shallowReactive(withSettings(en));
const smallTexts = shallowReactive(withSettings(englishWords));

/** The texts of the current language. Open screens follow a change of language at once. */
export const Lan = readonly(texts);

/** Texts of the current language that the table has no key for. */
export const words = readonly(smallTexts);

/** The whole table of a language; English for any code that is none of the seven. */
export async function tableOf(code: string): Promise<LanguageTable> {
  const { default: table } = await tableLoaders[known(code)]();
  return withSettings(table);
}

let wanted: Language = 'en';

/** Changes the language of every open screen. When asked again before the table is there, the last choice holds. */
export async function setLanguage(code: string): Promise<void> {
  const chosen = (wanted = known(code));
  if (chosen === language.value) return;
  const [table, { default: newWords }] = await Promise.all([tableOf(chosen), wordLoaders[chosen]()]);
  if (wanted !== chosen) return;
  change(texts, table);
  change(smallTexts, withSettings(newWords));
  language.value = chosen;
  if (typeof document !== 'undefined') document.documentElement.lang = chosen;
}

function known(code: string): Language {
  return languages.find((one) => one === code) ?? 'en';
}

function withSettings<Table extends Record<string, string>>(table: Table): Table {
  const texts: Record<string, string> = { ...table };
  for (const key in texts) if (texts[key].includes('{')) texts[key] = fillIn(texts[key], settings);
  return texts as Table;
}
