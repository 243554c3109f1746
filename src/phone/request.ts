import { CapacitorHttp } from '@capacitor/core';
import { inTime } from './in-time';
import { isNative } from './platform';

export interface WebRequest {
  url: string;
  method: string;
  headers: Record<string, string>;
  body?: string;
  /** Milliseconds for the whole exchange. */
  timeOut: number;
}

export interface WebAnswer {
  status: number;
  /** The body: `{}` if it is empty, undefined if it is no JSON or broke off. */
  json?: object;
  /** The reply is marked as plain text, which a web page never is. */
  isPlainText?: boolean;
}

/** Sends a request and follows no redirect. Fails when no answer comes. */
export const exchange = (request: WebRequest): Promise<WebAnswer> => (isNative ? byPhone(request) : byBrowser(request));

async function byBrowser({ url, timeOut, ...init }: WebRequest): Promise<WebAnswer> {
  const response = await fetch(url, { ...init, redirect: 'error', signal: AbortSignal.timeout(timeOut) });
  // For a large device list, the response's own `json()` takes one and a half times as long.
  const bytes = await response.arrayBuffer().catch(() => undefined);
  const json = bytes && parse(new TextDecoder().decode(bytes));
  return { status: response.status, json, isPlainText: isPlain(response.headers.get('content-type')) };
}

/** Sends by the phone itself, not by its page: the server need not allow the page's origin. */
async function byPhone({ body, timeOut, ...request }: WebRequest): Promise<WebAnswer> {
  const limits = { connectTimeout: timeOut, readTimeout: timeOut, disableRedirects: true };
  // The phone's own time-outs begin anew with every byte that comes, so `inTime` limits the whole exchange.
  const answer = await inTime(CapacitorHttp.request({ ...request, ...limits, data: body }), timeOut);
  // JSON comes parsed already. If the body is empty, iOS hands over its parser's error message instead.
  const isEmpty = answer.status === 204 || answer.headers['content-length'] === '0';
  const data: unknown = isEmpty ? '' : answer.data;
  const json = typeof data === 'string' ? parse(data) : (data ?? {});
  // Android leaves the names of headers in the server's upper and lower case.
  const type = Object.entries(answer.headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1];
  return { status: answer.status, json, isPlainText: isPlain(type) };
}

const isPlain = (type: string | null | undefined): boolean => !!type?.toLowerCase().startsWith('text/plain');

function parse(text: string): object | undefined {
  try {
    return (JSON.parse(text || '{}') as object | null) ?? {};
  } catch {
    return undefined;
  }
}
