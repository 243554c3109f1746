import type { SmartHomeSync } from '@/protocol/device-messages';
import { owner } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';

/** Whether the smart-home service has to read the account's devices anew, and whose they are. */
export function smartHomeFields(): SmartHomeSync {
  if (session.get('gTokenFlag') !== '1') return { requestSync: false, ownerUsername: '' };
  const ownerUsername = isInviteeSession() ? (owner.value?.username ?? '') : session.get('userName');
  return { requestSync: true, ownerUsername };
}
