import { reactive } from 'vue';
import { readSetting, writeSetting } from '@/phone/files';
import { remember } from '@/phone/memory';

/** What the phone itself remembers between two starts: one small file each, with a copy that is there at once. */
export const preferences = reactive({
  /** "L" light, "D" dark, "F" as the system. */
  appearance: stored('appearanceTxt', 'F'),
  /** "D" day first, "M" month first, "Y" year first. */
  DatePattern: stored('DatePattern', 'D'),
  /** "1" the week starts on Monday, else on Sunday. */
  fDay: stored('fDay', '1'),
  tUnit: stored('tUnit', 'C'),
  currency: stored('currency', 'D'),
  /** "y": the notices after an instant start or stop stay away. */
  wOnRes: stored('firstWateringOnRes', ''),
  wOffRes: stored('firstWateringOffRes', ''),
  /** Code of the language; empty until one is chosen. */
  brimvelLan: stored('brimvelLan', ''),
});

export type Preference = keyof typeof preferences;

const localKeys: Record<Preference, string> = {
  appearance: 'appearanceTxt',
  DatePattern: 'DatePattern',
  fDay: 'fDay',
  tUnit: 'tUnit',
  currency: 'currency',
  wOnRes: 'firstWateringOnRes',
  wOffRes: 'firstWateringOffRes',
  brimvelLan: 'brimvelLan',
};

/** Notices that were never silenced, and a language that was never chosen, have no file of their own. */
const withoutDefaultFile: readonly Preference[] = ['wOnRes', 'wOffRes', 'brimvelLan'];

export async function setPreference(name: Preference, value: string): Promise<void> {
  take(name, value);
  await writeSetting(name, value);
}

/** The files hold the truth; a missing one is written with what stands here. */
export async function loadPreferences(): Promise<void> {
  await Promise.all((Object.keys(localKeys) as Preference[]).map(load));
}

async function load(name: Preference): Promise<void> {
  const text = await readSetting(name).catch(() => undefined);
  if (text !== undefined) take(name, text);
  else if (!withoutDefaultFile.includes(name)) await setPreference(name, preferences[name]);
}

function take(name: Preference, value: string): void {
  preferences[name] = value;
  remember(localKeys[name], value);
}

function stored(key: string, otherwise: string): string {
  return localStorage.getItem(key) ?? otherwise;
}
