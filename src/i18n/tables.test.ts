import { describe, expect, it } from 'vitest';
import { languages, type Language } from '@/protocol/languages';
import en, { type TextKey } from './en';
import { tableLoaders, wordLoaders } from './tables';
import englishWords from './words/en';

type Texts = Record<string, string>;
type KeyList = Partial<Record<Language, TextKey[]>>;

/**
 * Texts that are empty in a language although English has words there: in that language another part of the message has
 * them.
 */
const emptyByChoice: KeyList = {
  de: ['Select', 'chain1', 'movepn1', 'pauseTxt5', 's', 'safp17'],
  fr: ['chain1', 'details1', 'history2', 'tc3', 'weather2'],
  es: ['s', 'tc3'],
  it: ['s', 'tc3', 'weather2'],
  'zh-Hans': ['alexaTitle', 'batteryMsg3', 'cpp1', 'deviceLink1', 'nop1', 'pauseTxt5', 's', 'visitAlexa'],
  // prettier-ignore
  ja: [
    'Select', 'add1', 'batteryMsg3', 'cpp1', 'delCheck', 'deviceLink1', 'editGtime3', 'invSignErr4', 'movepn1', 'movepn3',
    'nop1', 'pausePlan1', 'pauseTxt3', 'pauseTxt5', 'pauseTxt7', 'remove', 'safp18', 'setMaster5', 'startOn',
    'wateringOffOk31', 'wateringStart1',
    // Japanese shows neither the voice assistant nor gallons.
    'alexaTitle', 'visitAlexa', 'wug', 'wugg',
    // No screen shows these.
    'atten', 'bfp1', 'bfp2', 'bindWeChat', 'connLocal', 'delPidCont', 'delPidSucc', 'delPidTitle', 'imr0', 'imr1',
    'imr2', 'latchNote1', 'latchNote2', 'latchNote3', 'latchNote4', 'latchSOff', 'latchSOn', 'nConnLocal', 'nSyncLocsl',
    'rss', 's', 'weChatInfo', 'whp1', 'whp2', 'whp3', 'whp4',
  ],
};

/** Texts of several words that are English in other languages too: those of the page for the home network. */
const englishEverywhere: TextKey[] = [
  'cloudlessInfo',
  'connLocal',
  'getGlistErr1',
  'getGlistErr2',
  'nConnLocal',
  'nSyncLocsl',
];
const englishByChoice: KeyList = {
  es: ['dontShow'],
  fr: ['gallon'],
};

for (const language of languages.filter((code) => code !== 'en')) {
  const { default: table } = await tableLoaders[language]();
  const { default: words } = await wordLoaders[language]();
  checkTranslation(`i18n/${language}.ts`, language, table, en);
  checkTranslation(`i18n/words/${language}.ts`, language, words, englishWords);
}

function checkTranslation(file: string, language: Language, texts: Texts, english: Texts): void {
  describe(file, () => {
    const keysWhere = (fails: (text: string, original: string) => boolean): string[] =>
      Object.keys(english).filter((key) => fails(texts[key] ?? '', english[key]));

    it('has the keys of English', () => {
      expect(Object.keys(texts).sort()).toEqual(Object.keys(english).sort());
    });

    it('leaves no text out', () => {
      const allowed = english === en ? (emptyByChoice[language] ?? []) : [];
      expect(keysWhere((text, original) => !text.trim() && !!original.trim()).sort()).toEqual([...allowed].sort());
    });

    it('keeps the tags and the names in braces', () => {
      expect(keysWhere((text, original) => !!text && marks(text) !== marks(original))).toEqual([]);
    });

    it('leaves nothing in English by oversight', () => {
      const allowed: string[] = [...englishEverywhere, ...(englishByChoice[language] ?? [])];
      const left = keysWhere((text, original) => text === original && wordCount(text) > 2);
      expect(left.filter((key) => !allowed.includes(key))).toEqual([]);
    });
  });
}

function marks(text: string): string {
  return [...new Set(text.match(/<[^>]+>|\{\w+\}/g))].sort().join(' ');
}

function wordCount(text: string): number {
  return text.match(/\p{L}{2,}/gu)?.length ?? 0;
}
