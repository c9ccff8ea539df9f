import { t } from '../i18n';
import { codeOf } from '../saving/writeError';

export const TOO_LONG = 'ERR_ANSWER_TOO_LONG';

/** Why a server gave nothing, in the codes of Node or of a browser. */
export function failureText(host: string, error: unknown): string {
  const code = codeOf(error);
  const { name, message } = error as Error;
  if (name === 'TimeoutError' || /TIMEOUT|TIMED_?OUT/.test(code)) return t('{host} ne répond pas', { host });
  if (/ENOTFOUND|EAI_AGAIN|NAME_NOT_RESOLVED/.test(code)) return t('{host} est introuvable', { host });
  if (/PROXY|TUNNEL/.test(code) || /^Proxy response/.test(message)) {
    return t('le proxy du réseau refuse l’accès à {host}', { host });
  }
  if (/REFUSED|UNREACH|DISCONNECTED|SOCKS/.test(code)) return t('{host} n’est pas joignable', { host });
  if (/CERT|SSL|TLS|VERIFY/.test(code)) return t('le certificat de {host} n’est pas reconnu', { host });
  if (code === TOO_LONG) return t('la réponse de {host} est trop longue', { host });
  return t('{host} a interrompu l’échange ({message})', { host, message });
}
