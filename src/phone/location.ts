import { inTime } from './in-time';

/** Milliseconds for finding the position, and for all of it: the phone may have to ask the user first. */
const TIME_OUT = { position: 10_000, answer: 60_000 };

/** Denied by the user: 1 in a browser, the codes on a phone. */
const DENIED = new Set<unknown>([1, 'OS-PLUG-GLOC-0003', 'OS-PLUG-GLOC-0009']);

export interface PhonePosition {
  latitude: number;
  longitude: number;
}

/** Why there is no position; "failed" also when none came in time. */
export class PositionError extends Error {
  constructor(readonly reason: 'unsupported' | 'denied' | 'failed') {
    super(`No position: ${reason}`);
  }
}

/** Where the phone is, to about a kilometre: nobody else learns the house. Rejects with a `PositionError`. */
export async function detectPosition(): Promise<PhonePosition> {
  if (!('geolocation' in navigator)) throw new PositionError('unsupported');
  try {
    const { Geolocation } = await import('@capacitor/geolocation');
    const search = Geolocation.getCurrentPosition({ timeout: TIME_OUT.position });
    const { coords } = await inTime(search, TIME_OUT.answer);
    return { latitude: roughly(coords.latitude), longitude: roughly(coords.longitude) };
  } catch (error) {
    throw new PositionError(DENIED.has((error as { code?: unknown }).code) ? 'denied' : 'failed');
  }
}

const roughly = (degrees: number): number => Math.round(degrees * 100) / 100;
