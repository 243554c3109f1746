import type { Loader } from '@/app/screen/routes';
import { isNative } from '@/phone/platform';

type Loaders = Partial<Record<string, Loader>>;

/** Fetches the code of what may open next: on a slow line the first tap would wait for it. A phone has it at hand. */
export function fetchAhead(...groups: Loaders[]): void {
  if (!isNative) groups.forEach((loaders) => void fetchInTurn(loaders));
}

/** One by one, for whatever the user does meanwhile needs the line, too. */
async function fetchInTurn(loaders: Loaders): Promise<void> {
  try {
    for (const load of Object.values(loaders)) await load?.();
  } catch {
    // The tap that needs it tries again, and tells the user.
  }
}
