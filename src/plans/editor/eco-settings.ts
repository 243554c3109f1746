import { okPopUp } from '@/app/screen/pop-ups';
import { readSetting, writeSetting } from '@/phone/files';
import { remember } from '@/phone/memory';
import { takesSeconds } from '@/plans/checks/limits';
import type { TypedTime } from '@/plans/rules/durations';
import { toPulses, type Pulses } from '@/plans/rules/pulses';
import type { EcoFields, EndDeviceRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';

/** The eco settings that the user edits, of a plan or of an instant watering. */
export interface EcoSettings {
  status: boolean;
  on: TypedTime;
  off: TypedTime;
}

type EcoTimes = Pick<EcoSettings, 'on' | 'off'>;

/** The stored settings; where there are none, eco is off and offers the times of the last eco watering. */
export function ecoSettings(device: EndDeviceRecord, stored?: Partial<EcoFields>): EcoSettings {
  const { valveOnMin, valveOffMin } = systemParameters.value;
  const time = (minutes: number, seconds: number): TypedTime =>
    takesSeconds(device) ? { minutes, seconds: Math.max(0, seconds) } : { minutes };
  return {
    status: !!stored?.eco,
    on: time(
      stored?.ecoOn ?? rememberedAtLeast(valveOnMin, 'ecoOnDuration'),
      stored ? (stored.ecoOnS ?? 0) : rememberedAtLeast(0, 'ecoOnDurationSec'),
    ),
    off: time(
      stored?.ecoOff ?? rememberedAtLeast(valveOffMin, 'ecoOffDuration'),
      stored ? (stored.ecoOffS ?? 0) : rememberedAtLeast(0, 'ecoOffDurationSec'),
    ),
  };
}

/** The settings as records and commands carry them. */
export const ecoFields = ({ status, on, off }: EcoSettings): Required<EcoFields> => ({
  eco: status,
  ecoOn: on.minutes ?? 0,
  ecoOff: off.minutes ?? 0,
  ecoOnS: on.seconds ?? 0,
  ecoOffS: off.seconds ?? 0,
});

/** The pulses into which the settings cut a watering; undefined while eco is off. */
export const ecoPulses = (eco: EcoSettings): Pulses | undefined => (eco.status ? toPulses(eco) : undefined);

/**
 * Keeps the times of an accepted watering for the next plan. Of times with seconds, only the seconds are kept
 * here: `rememberEcoMinutes` keeps the minutes, for example when the whole plan is saved.
 */
export function rememberEco({ on, off }: EcoTimes): void {
  if (on.seconds === undefined) return rememberEcoMinutes({ on, off });
  remember('ecoOnDurationSec', String(on.seconds));
  remember('ecoOffDurationSec', String(off.seconds));
}

/** Keeps the minutes for the next plan. If there are seconds, `rememberEco` leaves the minutes out. */
export function rememberEcoMinutes({ on, off }: EcoTimes): void {
  remember('ecoOnDuration', String(on.minutes));
  remember('ecoOffDuration', String(off.minutes));
}

/** Explains eco watering when its switch is used for the first time on this phone. */
export async function explainEcoOnce(): Promise<void> {
  if (await wasExplained()) return;
  await writeSetting('eco', 'true');
  // A phone that can't store the setting would explain eco watering at every tap, so it never does.
  if (await wasExplained()) okPopUp(Lan.ecoTitle, Lan.ecoInfo);
}

const wasExplained = (): Promise<boolean> =>
  readSetting('eco').then(
    (text) => text !== undefined,
    () => false,
  );

function rememberedAtLeast(least: number, key: string): number {
  const kept = Number.parseInt(localStorage.getItem(key) ?? '');
  return kept >= least ? kept : least;
}
