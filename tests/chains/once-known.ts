import { vi } from 'vitest';
import type * as OnceKnown from '@/app/link/once-known';
import { network } from './network.ts';

// Stands in for `app/link/once-known`: the real one, but what had to wait for a device list still counts as asked for
// by the user.

const real = await vi.importActual<typeof OnceKnown>('@/app/link/once-known');

export const { ifListed } = real;

export const onceKnown: typeof real.onceKnown = (device, act, wait) => real.onceKnown(device, asAskedNow(act), wait);

export const onceListed: typeof real.onceListed = (act, wait) => real.onceListed(asAskedNow(act), wait);

function asAskedNow(act: (place: OnceKnown.Placing) => void): typeof act {
  const wasTapped = network.isTapped;
  return (place) => {
    const { isTapped } = network;
    network.isTapped ||= wasTapped;
    act(place);
    network.isTapped = isTapped;
  };
}
