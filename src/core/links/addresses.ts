// What keeps the target of a link harmless: web and mail addresses, PDF files and documents; never a program.
import { extensionOf, isBlockedType } from '../attachments/canOpenAttachment';

const SAFE_SCHEME = /^(https?|mailto):/i;

export function isSafeUrl(url: string): boolean {
  if (!SAFE_SCHEME.test(url) || !URL.canParse(url)) return false;
  const { protocol, pathname, hostname } = new URL(url);
  return (protocol === 'mailto:' ? pathname : hostname) !== '';
}

/** The full address for what the user has typed, such as "www.exemple.fr"; null when it is none. */
export function normalizeUrl(input: string): string | null {
  const text = input.trim();
  const url = /\s/.test(text) ? undefined : SAFE_SCHEME.test(text) ? text : withScheme(text);
  return url && isSafeUrl(url) ? url : null;
}

function withScheme(text: string) {
  const isHostWithPort = /^[^:/]+\.[a-z]{2,}(:\d+)?(\/|$)/i.test(text);
  if (/^[a-z][a-z\d+.-]*:/i.test(text) && !isHostWithPort) return undefined;
  if (/^[^@/]+@[^@/]+\.[^@/]+$/.test(text)) return `mailto:${text}`;
  return /^[^/]+\.[a-z]{2,}/i.test(text) ? `https://${text}` : undefined;
}

const escapes = (text: string) =>
  Array.from(new TextEncoder().encode(text), byte => `%${byte.toString(16).padStart(2, '0').toUpperCase()}`).join('');

/** As a URI action holds it. Escapes that it has already stay as they are. */
export const asciiUrl = (url: string) => url.replace(/%(?![\da-f]{2})|[^\w\-.!~*'();/?:@&=+$,#%[\]]+/gi, escapes);

/** With line breaks, or signs that turn what follows them, a question would show another path than the one that is opened. */
const isPath = (path: string) =>
  !/^[a-z][a-z\d+.-]*:\/\/|[<>"|?*\p{Cc}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]/iu.test(path.trim());

/** Whether it may be opened as another PDF. */
export const isSafeFilePath = (path: string) => isPath(path) && extensionOf(path.trim()) === 'pdf';

/** Whether a link may lead to it at all. */
export function isLinkableFile(path: string): boolean {
  const extension = extensionOf(path.trim());
  // Windows reads "a.exe::$DATA" as "a.exe".
  return isPath(path) && extension !== '' && !extension.includes(':') && !isBlockedType(extension);
}
