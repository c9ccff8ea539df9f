import { VERSION } from '../../shared/version';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';

export interface ServerQuestion {
  method: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** For all of it, in milliseconds. */
  limitMs: number;
}

export interface ServerAnswer {
  status: number;
  statusText: string;
  /** Where it sends the one who asks. */
  location?: string;
}

/**
 * All that the core asks of servers passes here. Node's own `fetch` ignores the proxy of an office, which is the only way
 * out of many. Nothing of the user's goes along, neither cookies nor passwords, and nobody is followed elsewhere.
 */
export async function askServer(address: string, { limitMs, ...question }: ServerQuestion): Promise<ServerAnswer> {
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
    // A server may stop working for someone who has left: so much of its answer is heard, and forgotten.
    await answer.body.dump({ limit: 1 << 20, signal }).catch(() => {});
    const { location } = answer.headers;
    return {
      status: answer.statusCode,
      statusText: answer.statusText,
      ...(typeof location === 'string' && { location }),
    };
  } catch (cause) {
    throw new Error(failureText(hostOf(address), cause), { cause });
  } finally {
    void proxy.destroy();
  }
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
  if (/^Proxy response/.test(message)) return t('le proxy du réseau refuse l’accès à {host}', { host });
  return t('{host} a interrompu l’échange ({message})', { host, message });
}
