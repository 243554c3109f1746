import { randomUUID } from 'node:crypto';
import type { User, World } from '../world.ts';

export interface Session {
  user: User;
  world: World;
}

const sessions = new Map<string, Session>();

export function openSession(session: Session): string {
  const token = randomUUID();
  sessions.set(token, session);
  return token;
}

/** The user who holds the token. Nothing else tells who sends a request. */
export const sessionOf = (token = ''): Session | undefined => sessions.get(token);

export const closeSession = (token = ''): boolean => sessions.delete(token);

export function closeSessionsOf(user: User): void {
  for (const [token, session] of sessions) if (session.user === user) sessions.delete(token);
}
