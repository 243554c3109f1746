import { phoneOffline, refused } from '@/app/link/guards';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { HttpPosts } from '@/protocol/http';
import { httpPost, messageOf, textOr } from '@/services/http';
import { Lan } from '@/services/texts';

/** Refusals that the server words in English alone, whatever the language. */
const translations: Partial<Record<string, 'unknownUser' | 'unknownEmail' | 'invPassword' | 'invSignErr2'>> = {
  'Unknown user': 'unknownUser',
  'Unknown email address': 'unknownEmail',
  'Invalid password': 'invPassword',
  'No inviter': 'invSignErr2',
};

type Path = keyof HttpPosts;

/** Sends a form while the screen is covered. Undefined if that failed, and the user has been told why. */
export async function send<P extends Path>(
  path: P,
  body: HttpPosts[P]['body'],
  overlay = '',
): Promise<HttpPosts[P]['reply'] | undefined> {
  if (refused(phoneOffline)) return undefined;
  try {
    return await whileCovered(httpPost(path, body), overlay);
  } catch (error) {
    tellTranslated(messageOf(error, Lan.failConServer));
    return undefined;
  }
}

/** Sends a request whose successful reply may still contain a refusal, as a `message`: the user is told that, too. */
export async function sendAndCheckReply<P extends Path>(
  ...request: Parameters<typeof send<P>>
): Promise<HttpPosts[P]['reply'] | undefined> {
  const reply = await send(...request);
  const { message } = (reply ?? {}) as { message?: unknown };
  if (!message) return reply;
  tellTranslated(textOr(Lan.failConServer, message));
  return undefined;
}

function tellTranslated(message: string): void {
  const key = translations[message];
  errorPopUp(Lan.errorTitle, key ? Lan[key] : message);
}
