const TIME_OUT = 10_000;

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

/** Where the phone is, roughly. Rejects with a `PositionError`. */
export async function detectPosition(): Promise<PhonePosition> {
  if (!('geolocation' in navigator)) throw new PositionError('unsupported');
  try {
    const { Geolocation } = await import('@capacitor/geolocation');
    const { coords } = await Geolocation.getCurrentPosition({ timeout: TIME_OUT });
    return { latitude: coords.latitude, longitude: coords.longitude };
  } catch (error) {
    throw new PositionError(DENIED.has((error as { code?: unknown }).code) ? 'denied' : 'failed');
  }
}
