/*
 * Writes dates in the order that the preference `DatePattern` asks for.
 */
import { preferences } from '@/services/preferences';
import { twoDigits } from '@/services/wall-time';

/** Day and month in the user's order. */
export function dayAndMonth({ X, Z }: { X: number; Z: number }): string {
  const [day, month] = [twoDigits(Z), twoDigits(X)];
  // Without a year, "Y" has no order of its own and gives month first, like every value but "D":
  // 12/26.
  return preferences.DatePattern === 'D' ? `${day}/${month}` : `${month}/${day}`;
}

/** A date in the user's order, "26-12-2026". */
export function dayMonthAndYear({ Y, X, Z }: { Y: number; X: number; Z: number }): string {
  const [day, month] = [twoDigits(Z), twoDigits(X)];
  const orders: Record<string, (string | number)[]> = { D: [day, month, Y], Y: [Y, month, day] };
  // A pattern other than "D" or "Y" falls back to month, day, year: 12-26-2026.
  return (orders[preferences.DatePattern] ?? [month, day, Y]).join('-');
}
