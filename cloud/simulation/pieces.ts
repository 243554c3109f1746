import type { EcoFields, InstantModeRecord, InstantRun, WateringSlot } from '../../src/protocol/records.ts';
import { ML_PER_GALLON, ML_PER_LITRE } from '../../src/protocol/units.ts';
import type { VolumeUnit } from '../../src/protocol/users.ts';

/** A time with open valve, and the pause after it; all in seconds. */
export interface Piece {
  /** Length; with a volume the fail-safe time. */
  seconds: number;
  /** mL after which the valve closes. */
  volume?: number;
  /** Nobody has set a length: phones see only how long the watering has run. */
  openEnded?: boolean;
  pause?: number;
  /** The pause belongs to a pulse watering. */
  eco?: boolean;
}

/** What a slot makes the valve do. */
export function piecesOf(
  slot: Omit<WateringSlot, 'H' | 'M'>,
  eco: Partial<EcoFields>,
  volU: VolumeUnit = 'L',
): Piece[] {
  if (slot.volExp) {
    const volume = Math.round(slot.volExp * (volU === 'G' ? ML_PER_GALLON : ML_PER_LITRE));
    return [{ seconds: (slot.fsDur ?? 0) * 60, volume }];
  }
  const seconds = (slot.D ?? 0) * 60 + (slot.S ?? 0);
  const pulse = (eco.ecoOn ?? 0) * 60 + (eco.ecoOnS ?? 0);
  if (!eco.eco || !pulse) return [{ seconds }];
  const pause = (eco.ecoOff ?? 0) * 60 + (eco.ecoOffS ?? 0);
  const pulses = Array.from({ length: Math.ceil(seconds / pulse) }, (_, index) =>
    Math.min(pulse, seconds - index * pulse),
  );
  return pulses.map((length) => ({ seconds: length, pause, eco: true }));
}

/** What an instant watering makes the valve do, in several runs if there are any. */
export function instantPieces(mode: InstantModeRecord, runs: InstantRun[] = [], volU?: VolumeUnit): Piece[] {
  if (mode.multi) return runs.map(({ dur, off = 0 }) => ({ seconds: dur * 60, pause: off * 60 }));
  const minutes = Math.floor(mode.duration);
  const seconds = Math.round((mode.duration - minutes) * 100);
  const { volExp, fsDur } = mode;
  return piecesOf(volExp && fsDur ? { volExp, fsDur } : { D: minutes, S: seconds }, mode, volU);
}
