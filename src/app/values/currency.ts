import { computed } from 'vue';
import { preferences } from '@/services/preferences';

/** What stands before an amount of money, by the code of the user's currency. */
export const currencies: Record<string, string> = {
  D: '$',
  E: '€',
  P: '£',
  R: '¥',
  kr: 'kr',
  CHF: 'CHF',
  AED: 'AED',
  po: 'zł',
  isr: '₪',
  ma: 'RM',
  sa: '﷼',
  tw: 'NT$',
  th: '฿',
  tr: '₺',
};

export const currencySign = computed(() => currencies[preferences.currency] ?? '$');
