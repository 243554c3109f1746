import { exchange, type WebAnswer } from '@/phone/request';
import { mayAnswerByWord, type HttpPosts } from '@/protocol/http';
import { baseUrl } from './base-url';
import { session } from './session';

const TIME_OUT = 60_000;

/** Milliseconds within which a page that is being left is gone. */
const PAGE_END = 5000;

/** A request that failed: with the server's `message`, or without one when the server was not reached. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: { message?: unknown } | undefined,
  ) {
    super(`HTTP ${status}`);
  }
}

type Query = Record<string, string | undefined>;

export const httpGet = <Reply>(path: string, query: Query = {}, timeOut?: number): Promise<Reply> =>
  request<Reply>('GET', withQuery(path, query), undefined, timeOut);

/** A request whose answer is judged by its status alone, whatever the body holds. */
export async function httpGetIgnoringBody(path: string): Promise<void> {
  const answer = await reach('GET', path);
  if (!isSuccess(answer)) await fail(answer);
}

export const httpPost = <Path extends keyof HttpPosts>(
  path: Path,
  body: HttpPosts[Path]['body'],
): Promise<HttpPosts[Path]['reply']> => httpSend('POST', path, body);

export const httpSend = <Reply>(method: 'POST' | 'PUT' | 'DELETE', path: string, body?: object): Promise<Reply> =>
  request<Reply>(method, path, body);

/** The text to show for a failed request: the server's own, or `fallback` when it gave none. */
export const messageOf = (error: unknown, fallback: string): string =>
  textOr(fallback, error instanceof HttpError && error.body?.message);

/** The `message` that the server has sent, or `fallback` if that is no text. */
export const textOr = (fallback: string, message: unknown): string =>
  typeof message === 'string' && message.trim() ? message : fallback;

async function request<Reply>(method: string, path: string, body?: object, timeOut?: number): Promise<Reply> {
  const answer = await reach(method, path, body, timeOut);
  const isDone = answer.isPlainText && mayAnswerByWord.has(path);
  const reply = answer.json ?? (isDone ? {} : undefined);
  // Any other success without JSON comes from somebody else, such as a hotspot with its sign-in page.
  return isSuccess(answer) && reply ? (reply as Reply) : fail(answer);
}

/** Paths are always the server's own, so the token never travels anywhere else. */
function reach(method: string, path: string, body?: object, timeOut = TIME_OUT): Promise<WebAnswer> {
  const token = session.get('token');
  const headers = {
    ...(body && { 'Content-Type': 'application/json' }),
    ...(token && { Authorization: `Bearer ${token}` }),
  };
  const sent = { url: baseUrl() + path, method, headers, body: JSON.stringify(body), timeOut };
  return exchange(sent).catch(() => ({ status: 0 }));
}

const isSuccess = ({ status }: WebAnswer): boolean => status >= 200 && status < 300;

async function fail({ status, json }: WebAnswer): Promise<never> {
  await pageStays;
  throw new HttpError(status, json);
}

/**
 * A request that breaks off because the page is being left hasn't failed. So a failure waits for this promise, and is
 * reported only if the page stays after all, as after a "mailto:" link.
 */
let pageStays: Promise<void> | undefined;
addEventListener('beforeunload', () => {
  pageStays = new Promise((resolve) => setTimeout(resolve, PAGE_END));
});

function withQuery(path: string, query: Query): string {
  const given = Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== undefined);
  return given.length ? `${path}?${new URLSearchParams(given)}` : path;
}
