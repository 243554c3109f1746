import { shallowRef, toRaw } from 'vue';

interface Refusal {
  entry: object;
  field: PropertyKey;
  value: unknown;
}

/** What the user was last told to correct. */
const last = shallowRef<Refusal>();

/** Marks a field whose value is refused, and moves the cursor there. */
export function refuseEntry<Entry extends object>(entry: Entry, field: keyof Entry): void {
  last.value = { entry: toRaw(entry), field, value: entry[field] };
}

/** Unmarks entries that have passed their check, perhaps because the user has corrected another one. */
export function acceptEntries(...entries: (object | undefined)[]): void {
  if (entries.some((entry) => entry && toRaw(entry) === last.value?.entry)) last.value = undefined;
}

/**
 * The refusal of a field, until its value changes. Each refusal is a new object: so the cursor moves there again if the
 * same value is refused twice.
 */
export function refusalOf<Entry extends object>(entry: Entry, field: keyof Entry): object | undefined {
  const refusal = last.value;
  const isMeant = refusal?.entry === toRaw(entry) && refusal.field === field && refusal.value === entry[field];
  return isMeant ? refusal : undefined;
}
