import { readSetting, writeSetting } from '@/phone/files';

const FILE = 'gIdList';

/**
 * The IDs of all gateways that accounts on this phone have had, as one text. Undefined before the first device list.
 */
export const readKnownGateways = (): Promise<string | undefined> => readSetting(FILE).catch(() => undefined);

/** Remembers an account's gateways, the newest first: only these may be reached directly. */
export async function keepKnownGateways(ids: string[]): Promise<void> {
  const known = (await readKnownGateways()) ?? '';
  const added = ids.filter((id) => !known.includes(id));
  if (added.length) await writeSetting(FILE, [...added, known].filter(Boolean).join(','));
}
