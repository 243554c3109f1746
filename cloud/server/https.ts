/*
 * Answers the app's HTTP requests and the tests' controls with JSON. A path is looked up by
 * method, its answer gets the fields, session and token, and what it returns or throws becomes the
 * reply. Paths without an answer go on to the next handler.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import { defaultSystemParameters } from '../../src/protocol/system-parameters.ts';
import { findOwner, isOwner, maySee } from '../accounts.ts';
import { HttpRefusal } from '../answers/answer.ts';
import { httpAnswers } from '../answers/index.ts';
import { deviceList } from '../device-list.ts';
import { controlAnswers } from './control.ts';
import { closeSession, sessionOf, type Session } from './sessions.ts';

/**
 * The session is undefined for a missing or unknown token, and an answer that needs one has to
 * refuse by itself.
 */
type Answer = (fields: unknown, session: Session | undefined, token: string | undefined) => unknown;

const gets: Record<string, Answer> = {
  /** A token that has already been revoked is signed out, too. */
  '/auth/signout': (_, __, token) => ({ done: closeSession(token) }),

  '/get-gateways'(query, session) {
    if (!session) throw new HttpRefusal('Please sign in again.', 401);
    const { user, world } = session;
    const owner = isOwner(user) ? user : findOwner(world, (query as { ownerId?: string }).ownerId);
    // 401 above means that nobody is signed in; 403 means that the user is known but may not see
    // this owner.
    if (!owner || !maySee(user, owner)) throw new HttpRefusal('No access to these gateways.', 403);
    const sysPara = { ...defaultSystemParameters, showRainSkip: true, enableAppUpgradeGW: true };
    const newAppVerMsg2 = world.appNotes.get(owner._id)?.newAppVerMsg2;
    return { ...deviceList({ user, owner, world }), serverUTCOffset: world.sOffset, newAppVerMsg2, sysPara };
  },
};

/**
 * If both had the same path, the control would win.
 */
const posts = { ...httpAnswers, ...controlAnswers };

/** Answers the requests that the cloud server knows; the others go on to `next`. */
export async function answerHttp(request: IncomingMessage, response: ServerResponse, next: () => void): Promise<void> {
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
  const answers = (request.method === 'POST' ? posts : gets) as Record<string, Answer | undefined>;
  const answer = answers[pathname];
  // Decided before the body is read, so the next handler still finds it whole.
  if (!answer) return next();
  const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
  try {
    // Inside the `try`, so a body that isn't JSON gets a reply with status 500 and doesn't leave
    // the request hanging.
    const fields = request.method === 'POST' ? await json(request) : Object.fromEntries(searchParams);
    reply(response, 200, await answer(fields, sessionOf(token), token));
  } catch (error) {
    if (!(error instanceof HttpRefusal)) console.error(`The local cloud failed on "${pathname}":`, error);
    const { status, message } = error instanceof HttpRefusal ? error : { status: 500, message: String(error) };
    reply(response, status, { message });
  }
}

function reply(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' });
  // `JSON.stringify(undefined)` gives no text at all; `null` keeps the reply valid JSON for
  // answers that return nothing.
  response.end(JSON.stringify(body ?? null));
}
