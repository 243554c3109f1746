import { readSetting, writeSetting } from '@/phone/files';

const FILE = 'gIdList';

/**
 * The IDs of all gateways that accounts on this phone have had, as one text. Undefined before the first device list.
 */
export const readKnownGateways = (): Promise<string | undefined> => readSetting(FILE).catch(() => undefined);

/**
 * Remembers the gateways of the present account, the newest first: only known ones may be reached directly. Those of
 * accounts that have signed out come last.
 */
export async function keepKnownGateways(ids: string[]): Promise<void> {
  const before = (await readKnownGateways()) ?? '';
  const known = before.split(',').filter(Boolean);
  const added = ids.filter((id) => !known.includes(id));
  const own = known.filter((id) => ids.includes(id));
  const others = known.filter((id) => !ids.includes(id));
  const after = [...added, ...own, ...others].join();
  if (after !== before) await writeSetting(FILE, after);
}
