import { ref } from 'vue';
import { keepForReload, keptForReload } from '@/phone/memory';
import type { OwnerEntry } from '@/protocol/records';
import { owner } from '@/services/account';
import { isSignedIn, OWNERS_KEY, session } from '@/services/session';

/** The inviters of the signed-in invitee, or the clients of the contractor, in the server's order. */
export const owners = ref<OwnerEntry[]>(isSignedIn() ? readOwners() : []);

/** Keeps the list for this screen, and for a reload of the page. */
export function saveOwners(list: OwnerEntry[]): void {
  owners.value = list;
  keepForReload(OWNERS_KEY, JSON.stringify(list));
}

/** Changes one entry of the list, and also the inviter or client in view if it is the same. */
export function changeOwnerEntry({ username }: Pick<OwnerEntry, 'username'>, change: Partial<OwnerEntry>): void {
  saveOwners(owners.value.map((entry) => (entry.username === username ? { ...entry, ...change } : entry)));
  if (owner.value?.username === username) owner.value = { ...owner.value, ...change };
}

export function removeOwnerEntry({ username }: Pick<OwnerEntry, 'username'>): void {
  saveOwners(owners.value.filter((entry) => entry.username !== username));
}

/** The kept list; a damaged one counts as empty. */
export function readOwners(): OwnerEntry[] {
  try {
    const list = JSON.parse(keptForReload(OWNERS_KEY) ?? '[]') as unknown;
    return Array.isArray(list)
      ? list.filter((entry): entry is OwnerEntry => !!(entry as OwnerEntry | null)?.userId)
      : [];
  } catch {
    return [];
  }
}

/** Shows the gateways of this inviter or client from now on. */
export function viewOwner(entry: OwnerEntry): void {
  session.set('ownerId', entry.userId);
  owner.value = { ...entry };
}
