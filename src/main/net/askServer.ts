import { joinBytes } from '../../shared/joinBytes';
import { VERSION } from '../../shared/version';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';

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

const TOO_LONG = 'ERR_ANSWER_TOO_LONG';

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

/** Many settings say "proxy:8080", which other programs understand. */
function proxyFrom(setting: string) {
  const address = process.env[setting] ?? process.env[setting.toUpperCase()] ?? '';
  return address && !address.includes('://') ? `http://${address}` : address;
}

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).host : address);

function failureText(host: string, error: unknown): string {
  const code = codeOf(error);
  const { name, message } = error as Error;
  if (name === 'TimeoutError' || /TIMEOUT|ETIMEDOUT/.test(code)) return t('{host} ne répond pas', { host });
  if (/ENOTFOUND|EAI_AGAIN/.test(code)) return t('{host} est introuvable', { host });
  if (/ECONNREFUSED|ENETUNREACH|EHOSTUNREACH/.test(code)) return t('{host} n’est pas joignable', { host });
  if (/CERT|SSL|TLS|VERIFY/.test(code)) return t('le certificat de {host} n’est pas reconnu', { host });
  if (code === TOO_LONG) return t('la réponse de {host} est trop longue', { host });
  if (/^Proxy response/.test(message)) return t('le proxy du réseau refuse l’accès à {host}', { host });
  return t('{host} a interrompu l’échange ({message})', { host, message });
}
