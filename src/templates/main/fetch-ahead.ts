import type { Loader } from '@/app/screen/routes';
import { isNative } from '@/phone/platform';

type Loaders = Partial<Record<string, Loader>>;

/**
 * Fetches the code of what may open next, so that no tap waits for a slow line. On a phone all code is there already.
 */
export function fetchAhead(...groups: Loaders[]): void {
  if (!isNative) groups.forEach((loaders) => void fetchInTurn(loaders));
}

/** One by one, for whatever the user does meanwhile needs the line, too. */
async function fetchInTurn(loaders: Loaders): Promise<void> {
  try {
    for (const load of Object.values(loaders)) await load?.();
  } catch {
    // The tap that needs the code tries again, and tells the user if that fails.
  }
}
