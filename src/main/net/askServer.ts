import { joinBytes } from '../../shared/joinBytes';
import { VERSION } from '../../shared/version';
import { failureText, TOO_LONG } from './failureText';
import { proxyFrom } from './proxySettings';

export interface ServerQuestion {
  method: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** For all of it, in milliseconds. */
  limitMs: number;
  /** The body of the answer is wanted, up to so many bytes. */
  maxBody?: number;
}

export interface ServerAnswer {
  status: number;
  statusText: string;
  /** Where it sends the one who asks. */
  location?: string;
  /** Only where it was wanted. */
  body?: Uint8Array;
}

/**
 * All that the core asks of servers passes here. Node's own `fetch` ignores the proxy of an office, which is the only way
 * out of many. Nothing of the user's goes along, neither cookies nor passwords, and nobody is followed elsewhere.
 */
export async function askServer(
  address: string,
  { limitMs, maxBody, ...question }: ServerQuestion,
): Promise<ServerAnswer> {
  // No start should have to load it.
  const { EnvHttpProxyAgent, request } = await import('undici');
  // Many proxies refuse a tunnel to what is not encrypted.
  const proxy = new EnvHttpProxyAgent({
    proxyTunnel: false,
    httpProxy: proxyFrom('http_proxy'),
    httpsProxy: proxyFrom('https_proxy'),
  });
  try {
    const signal = AbortSignal.timeout(limitMs);
    const headers = { 'User-Agent': `OstrelPDF/${VERSION}`, ...question.headers };
    const answer = await request(address, { ...question, headers, signal, dispatcher: proxy });
    const body = maxBody === undefined ? undefined : await readBody(answer.body, maxBody);
    // A server may stop working for someone who has left: so much of its answer is heard, and forgotten.
    if (!body) await answer.body.dump({ limit: 1 << 20, signal }).catch(() => {});
    const { location } = answer.headers;
    return {
      status: answer.statusCode,
      statusText: answer.statusText,
      ...(typeof location === 'string' && { location }),
      ...(body && { body }),
    };
  } catch (cause) {
    throw new Error(failureText(hostOf(address), cause), { cause });
  } finally {
    void proxy.destroy();
  }
}

/** Where an answer leads who has asked there. */
export function nextPlace({ status, location }: ServerAnswer, from: URL) {
  const leadsOn = [301, 302, 303, 307, 308].includes(status) && location && URL.canParse(location, from.href);
  return leadsOn ? new URL(location, from) : undefined;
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
