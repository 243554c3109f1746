import { phoneOffline } from '@/app/link/guards';
import { endSession } from './session-end';

// Probes for developers. Nothing imports this file, so no build contains it.

export async function getInfo(): Promise<void> {
  const answer = await fetchFromHost('/nexora/test');
  if (answer.ok) return alert(`Success: ${await answer.text()}`);
  endSession('signInAgain');
}

export async function revokeToken(): Promise<void> {
  const answer = await fetchFromHost('/nexora/revokeToken');
  alert(`${answer.ok ? 'Success' : 'Error'}: ${await answer.text()}`);
}

export const checkInternetStatus = phoneOffline;

/** These paths belong to whatever serves the page, not to the cloud server. */
const fetchFromHost = (path: string): Promise<Response> => fetch(path).catch(() => Response.error());
