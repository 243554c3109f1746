import type { HttpPosts } from '@/protocol/http';
import { baseUrl } from './authentication';
import { session } from './session';

const TIME_OUT = 60_000;

/** A request that failed: with the server's `message`, or without one when the server was not reached. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: { message?: string } | undefined,
  ) {
    super(body?.message ?? `HTTP ${status}`);
  }
}

type Query = Record<string, string | undefined>;

export const httpGet = <Reply>(path: string, query: Query = {}): Promise<Reply> =>
  request<Reply>(withQuery(path, query), { method: 'GET' });

export const httpPost = <Path extends keyof HttpPosts>(
  path: Path,
  body: HttpPosts[Path]['body'],
): Promise<HttpPosts[Path]['reply']> => httpSend('POST', path, body);

export const httpSend = <Reply>(method: 'POST' | 'PUT' | 'DELETE', path: string, body?: object): Promise<Reply> =>
  request<Reply>(path, { method, headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) });

/** The text to show for a failed request: the server's own, or `fallback` when it gave none. */
export const messageOf = (error: unknown, fallback: string): string =>
  (error instanceof HttpError && error.body?.message) || fallback;

async function request<Reply>(path: string, init: RequestInit): Promise<Reply> {
  const response = await reach(path, init);
  const body = await readJson(response);
  if (!response.ok) throw new HttpError(response.status, body as { message?: string } | undefined);
  return (body ?? {}) as Reply;
}

/** Paths are always the server's own, so the token never travels anywhere else; redirects are not followed. */
async function reach(path: string, init: RequestInit): Promise<Response> {
  const headers = new Headers(init.headers);
  const token = session.get('token');
  if (token) headers.set('Authorization', `Bearer ${token}`);
  try {
    return await fetch(baseUrl() + path, {
      ...init,
      headers,
      redirect: 'error',
      signal: AbortSignal.timeout(TIME_OUT),
    });
  } catch {
    // What the end of the page cuts off is no failure, and nobody is left to hear of it.
    if (pageEnds) return new Promise(() => {});
    throw new HttpError(0, undefined);
  }
}

let pageEnds = false;
addEventListener('beforeunload', () => (pageEnds = true));

/** The response's own `json()` takes half as long again for a large device list. */
async function readJson(response: Response): Promise<unknown> {
  try {
    return JSON.parse(new TextDecoder().decode(await response.arrayBuffer()));
  } catch {
    return undefined;
  }
}

function withQuery(path: string, query: Query): string {
  const given = Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return given.length ? `${path}?${new URLSearchParams(given)}` : path;
}
