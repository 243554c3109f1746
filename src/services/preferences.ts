import { reactive } from 'vue';
import { readSetting, writeSetting } from '@/phone/files';
import { remember } from '@/phone/memory';

/** Each preference with the key of its copy, and with what holds until the user chooses. */
const table = {
  /** "L" light, "D" dark, "F" as the system. */
  appearance: ['appearanceTxt', 'F'],
  /** "D" day first, "M" month first, "Y" year first. */
  DatePattern: ['DatePattern', 'D'],
  /** "1" the week starts on Monday, else on Sunday. */
  fDay: ['fDay', '1'],
  tUnit: ['tUnit', 'C'],
  currency: ['currency', 'D'],
  /** "y": the notices after an instant start or stop stay away. */
  wOnRes: ['firstWateringOnRes', ''],
  wOffRes: ['firstWateringOffRes', ''],
  /** Code of the language; empty until one is chosen. */
  brimvelLan: ['brimvelLan', ''],
} as const;

export type Preference = keyof typeof table;

const names = Object.keys(table) as Preference[];

/** What the phone itself remembers between two starts: one small file each, with a copy that is there at once. */
export const preferences = reactive(
  Object.fromEntries(names.map((name) => [name, copyOf(name)])) as Record<Preference, string>,
);

export async function setPreference(name: Preference, value: string): Promise<void> {
  take(name, value);
  await writeSetting(name, value);
}

/**
 * The files hold the truth; a missing one is written with what stands here, unless it begins empty. An empty one counts as
 * missing: on a full phone a failed write leaves it so, and the copy is right.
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
