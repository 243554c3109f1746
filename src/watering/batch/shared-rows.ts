import { gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import {
  ALL_GATEWAYS,
  batchFields,
  batchNames,
  batchNumbers,
  hasShortcut,
  type BatchId,
  type BatchScope,
} from './batch-plans';

// A device has one row for each number. So a batch of its gateway and one of all gateways share their rows if they have
// the same number: whoever changes one of them changes the other.

/** The number of the first batch of a scope: one that the other kind neither has started last nor has as a shortcut. */
export function firstNumber(scope: BatchScope): number {
  const isUsed = (number: number) =>
    scopesBeside(scope).some((other) => batchFields(other)?.chainIdx === number || hasShortcut(other, number));
  return batchNumbers.find((number) => !isUsed(number)) ?? 0;
}

/** The names of the other kind's shortcuts that water by the rows of a batch: their user doesn't see these. */
export const shortcutsSharing = ({ scope, number }: BatchId): string[] =>
  scopesBeside(scope)
    .filter((other) => hasShortcut(other, number))
    .map((other) => `${batchNames(other)[number]} (${gatewayOf(other)?.name ?? Lan.allGw})`);

/** Whose batches share their rows with those of a scope. */
const scopesBeside = (scope: BatchScope): BatchScope[] =>
  scope === ALL_GATEWAYS ? gateways.value.map(({ macaddr }) => macaddr) : [ALL_GATEWAYS];
