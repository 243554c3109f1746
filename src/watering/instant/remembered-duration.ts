import { remember } from '@/phone/memory';
import { gateways } from '@/services/account';

/** The duration last chosen for a device: a preset, or the user's own minutes and seconds. */
interface ChosenDuration {
  preset: string;
  minutes: number | null;
  seconds: number | null;
}

/** The preset that stands for a duration of the user's own. */
export const SELF_DEFINED = 'Self-defined';

const names = ['wateringDurationM', 'selfDuration', 'selfDurationSec'] as const;
type Name = (typeof names)[number];

/** The duration last chosen for a device; if there is none, the one last chosen for any device. */
export function rememberedDuration(macaddr: string): ChosenDuration {
  const value = (name: Name) => localStorage.getItem(name + macaddr) || localStorage.getItem(name) || '';
  const number = (name: Name) => {
    const read = Number.parseInt(value(name));
    return Number.isNaN(read) ? null : read;
  };
  return { preset: value('wateringDurationM'), minutes: number('selfDuration'), seconds: number('selfDurationSec') };
}

export function rememberDuration(macaddr: string, { preset, minutes, seconds }: ChosenDuration): void {
  remember(`wateringDurationM${macaddr}`, preset);
  if (preset !== SELF_DEFINED) return;
  remember(`selfDuration${macaddr}`, String(minutes));
  remember(`selfDurationSec${macaddr}`, String(seconds ?? 0));
  if (seconds !== null) remember('selfDurationSec', String(seconds));
}

/**
 * Earlier versions stored the durations under the positions of gateway and device. They are moved to the IDs of their
 * devices before any position changes.
 */
export function takeOverOldKeys(): void {
  gateways.value.forEach(({ pendravel = [] }, gatewayPosition) =>
    pendravel.forEach(({ macaddr }, devicePosition) =>
      names.forEach((name) => takeOver(`${name}${gatewayPosition}${devicePosition}`, name + macaddr)),
    ),
  );
}

function takeOver(oldKey: string, key: string): void {
  const value = localStorage.getItem(oldKey);
  if (value === null) return;
  localStorage.removeItem(oldKey);
  // Earlier versions may have stored one of these texts for a device without a duration, when it was moved.
  const isEmpty = ['', 'null', 'undefined'].includes(value);
  if (!isEmpty && localStorage.getItem(key) === null) remember(key, value);
}
