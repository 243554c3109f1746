import { watch } from 'vue';
import { change } from '@/protocol/change';

/** Takes over into a form what another phone changes meanwhile. All else stays as the user has typed it. */
export function followChanges<Fields extends object>(stored: () => Fields | undefined, form: Fields): void {
  watch(stored, (after = form, before = form) => {
    const changes = Object.entries(after).filter(([field, value]) => value !== before[field as keyof Fields]);
    change(form, Object.fromEntries(changes) as Partial<Fields>);
  });
}
