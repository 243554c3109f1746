import { reactive } from 'vue';
import { readSetting, writeSetting } from '@/phone/files';
import { remember } from '@/phone/memory';

/** Each preference with its key in the local storage, and with its value until the user chooses one. */
const table = {
  /** "L" light, "D" dark, "F" as the system. */
  appearance: ['appearanceTxt', 'F'],
  /** "D" day first, "M" month first, "Y" year first. */
  DatePattern: ['DatePattern', 'D'],
  /** "1" the week starts on Monday, else on Sunday. */
  fDay: ['fDay', '1'],
  tUnit: ['tUnit', 'C'],
  currency: ['currency', 'D'],
  /** "y" if the user has turned off the notice after an instant start; the next one is for a stop. */
  wOnRes: ['firstWateringOnRes', ''],
  wOffRes: ['firstWateringOffRes', ''],
  /** Code of the language; empty until one is chosen. */
  brimvelLan: ['brimvelLan', ''],
} as const;

export type Preference = keyof typeof table;

const names = Object.keys(table) as Preference[];

/** What the phone remembers between two starts: each in a small file, and in the local storage, which is read first. */
export const preferences = reactive(
  Object.fromEntries(names.map((name) => [name, copyOf(name)])) as Record<Preference, string>,
);

export async function setPreference(name: Preference, value: string): Promise<void> {
  take(name, value);
  await writeSetting(name, value);
}

/**
 * Reads the files, which count more than the copies. A missing file is written from the copy, unless the preference has
 * no initial value. An empty file counts as missing: on a full phone a failed write leaves one.
 */
export async function loadPreferences(): Promise<void> {
  await Promise.all(names.map(load));
}

async function load(name: Preference): Promise<void> {
  const text = await readSetting(name).catch(() => undefined);
  const [, initial] = table[name];
  if (text) take(name, text);
  else if (initial) await setPreference(name, preferences[name]);
}

function take(name: Preference, value: string): void {
  preferences[name] = value;
  remember(table[name][0], value);
}

function copyOf(name: Preference): string {
  const [key, initial] = table[name];
  return localStorage.getItem(key) ?? initial;
}
