import type { IncomingHttpHeaders } from 'node:http';
import { joinBytes } from '../../shared/joinBytes';
import { VERSION } from '../../shared/version';
import { failureText, TOO_LONG } from './failureText';
import { proxyFrom } from './proxySettings';

export interface ServerQuestion {
  method: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** For the whole answer, in milliseconds, unless a signal gives it up. */
  limitMs?: number;
  signal?: AbortSignal;
  /** The body of the answer is wanted, up to so many bytes. */
  maxBody?: number;
  /** Receives the body as it comes, of any length, if the server grants what it was asked for. */
  take?: (body: AsyncIterable<Uint8Array>, head: { status: number; headers: IncomingHttpHeaders }) => Promise<void>;
}

export interface ServerAnswer {
  status: number;
  statusText: string;
  /** Where it sends the one who asks. */
  location?: string;
  /** Only where the body was wanted. */
  body?: Uint8Array;
}

/**
 * All that the core asks of servers passes here. Node's own `fetch` ignores the proxy of an office, which is the only way
 * out of many. Nothing of the user's goes along, neither cookies nor passwords, and nobody is followed elsewhere.
 */
export async function askServer(
  address: string,
  { limitMs = 0, signal: givenUp, maxBody, take, ...question }: ServerQuestion,
): Promise<ServerAnswer> {
  const fail = (cause: unknown): never => {
    throw new Error(failureText(hostOf(address), cause), { cause });
  };
  async function* heard(body: AsyncIterable<Uint8Array>) {
    try {
      yield* body;
    } catch (cause) {
      fail(cause);
    }
  }
  // No start should have to load this library.
  const { request } = await import('undici');
  const proxy = await wayOut(address);
  // The time begins only now: that this computer was slow to get here is not the server's fault.
  const signal = givenUp ?? AbortSignal.timeout(limitMs);
  try {
    const headers = { 'User-Agent': `OstrelPDF/${VERSION}`, ...question.headers };
    const answer = await request(address, { ...question, headers, signal, dispatcher: proxy }).catch(fail);
    const { statusCode: status, headers: answered } = answer;
    const body = maxBody === undefined ? undefined : await readBody(answer.body, maxBody).catch(fail);
    if (take && status >= 200 && status < 300) await take(heard(answer.body), { status, headers: answered });
    // A server may stop working for someone who has left: so much of its answer is heard, and forgotten.
    else if (!body) await answer.body.dump({ limit: 1 << 20, signal }).catch(() => {});
    const { location } = answered;
    return {
      status,
      // Absent behind a proxy.
      statusText: answer.statusText ?? '',
      ...(typeof location === 'string' && { location }),
      ...(body && { body }),
    };
  } finally {
    void proxy.destroy();
  }
}

/** Where an answer leads who has asked there. */
export function nextPlace({ status, location }: ServerAnswer, from: URL) {
  const leadsOn = [301, 302, 303, 307, 308].includes(status) && location && URL.canParse(location, from.href);
  return leadsOn ? new URL(location, from) : undefined;
}

async function wayOut(address: string) {
  const { EnvHttpProxyAgent } = await import('undici');
  const [httpProxy, httpsProxy] = [proxyFrom('http_proxy'), proxyFrom('https_proxy')];
  const asksWindows = process.platform === 'win32' && !httpProxy && !httpsProxy;
  const proxy = asksWindows ? await (await import('../system/windows/proxySettings')).proxyOfUser(address) : '';
  return new EnvHttpProxyAgent({
    // Many proxies refuse a tunnel to what is not encrypted.
    proxyTunnel: false,
    httpProxy: httpProxy || proxy,
    httpsProxy: httpsProxy || proxy,
  });
}

async function readBody(body: AsyncIterable<Uint8Array>, most: number) {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body) {
    length += piece.length;
    if (length > most) throw Object.assign(new Error('more than was asked for'), { code: TOO_LONG });
    pieces.push(piece);
  }
  return joinBytes(pieces);
}

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : address);
