import { okPopUp } from '@/app/pop-ups';
import { readSetting, writeSetting } from '@/phone/files';
import type { EcoFields, EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';
import { takesSeconds } from './limits';
import type { TypedTime } from './rules/durations';

/** The eco settings that the user edits, of a plan or of an instant watering. */
export interface EcoSettings {
  status: boolean;
  on: TypedTime;
  off: TypedTime;
}

/** The stored settings; where there are none, eco is off and offers the times of the last eco watering. */
export function ecoSettings(device: EndDeviceRecord, stored: Partial<EcoFields> = {}): EcoSettings {
  const { valveOnMin, valveOffMin } = systemParameters.value;
  const time = (minutes: number, seconds = 0): TypedTime => (takesSeconds(device) ? { minutes, seconds } : { minutes });
  return {
    status: !!stored.eco,
    on: time(stored.ecoOn ?? lastMinutes('ecoOnDuration', valveOnMin), stored.ecoOnS),
    off: time(stored.ecoOff ?? lastMinutes('ecoOffDuration', valveOffMin), stored.ecoOffS),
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

/** Keeps times that were accepted, for the next plan. */
export function rememberEco({ on, off }: EcoSettings): void {
  const unit = on.seconds === undefined ? 'minutes' : 'seconds';
  const ending = unit === 'seconds' ? 'Sec' : '';
  localStorage.setItem(`ecoOnDuration${ending}`, String(on[unit]));
  localStorage.setItem(`ecoOffDuration${ending}`, String(off[unit]));
}

/** Explains eco watering when its switch is used for the first time on this phone. */
export async function ecoStatusChange(): Promise<void> {
  if (await wasExplained()) return;
  await writeSetting('eco', 'true');
  // A phone that can't keep the mark would explain it at every tap.
  if (await wasExplained()) okPopUp(Lan.ecoTitle, Lan.ecoInfo);
}

const wasExplained = (): Promise<boolean> =>
  readSetting('eco').then(
    (text) => text !== undefined,
    () => false,
  );

function lastMinutes(key: 'ecoOnDuration' | 'ecoOffDuration', least: number): number {
  const minutes = Number.parseInt(localStorage.getItem(key) ?? '');
  return minutes >= least ? minutes : least;
}
