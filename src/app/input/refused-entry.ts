import { shallowRef, toRaw } from 'vue';

interface Refusal {
  entry: object;
  field: PropertyKey;
  value: unknown;
}

/** What the user was last told to correct. */
const last = shallowRef<Refusal>();

/** Marks the field in which the user has entered this, and takes the cursor there. */
export function refuseEntry<Entry extends object>(entry: Entry, field: keyof Entry): void {
  last.value = { entry: toRaw(entry), field, value: entry[field] };
}

/** What was entered here has passed its check, perhaps because something else was corrected. */
export function acceptEntries(...entries: (object | undefined)[]): void {
  if (entries.some((entry) => entry && toRaw(entry) === last.value?.entry)) last.value = undefined;
}

/** For the field itself: it is marked until its value changes. Each refusal is an object of its own. */
export function refusalOf<Entry extends object>(entry: Entry, field: keyof Entry): object | undefined {
  const refusal = last.value;
  const isMeant = refusal?.entry === toRaw(entry) && refusal.field === field && refusal.value === entry[field];
  return isMeant ? refusal : undefined;
}
