// What keeps the target of a link harmless: web and mail addresses, PDF files and documents; never a program.
import { extensionOf, isBlockedType } from './canOpenAttachment';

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

/** An address within a sentence, without the signs around it. */
export const bareAddress = (text: string) => text.replace(/^[(<«]+|[>»).,;:!]+$/g, '');

const schemeOf = (text: string) => SAFE_SCHEME.exec(text)?.[0].toLowerCase();
const withoutScheme = (url: string) => url.replace(/^(https?:\/\/|mailto:)/i, '');

/** Where a link leads once the address that it lies on was corrected. Nothing where they were not the same, or are none now. */
export function correctedUrl(url: string, before: string, after: string): string | undefined {
  const [old, now] = [before, after].map(normalizeUrl);
  if (!old || !now || old === now) return undefined;
  const [shown, led] = [old, url].map(withoutScheme) as [string, string];
  const rest = led.slice(shown.length);
  if (led.slice(0, shown.length).toLowerCase() !== shown.toLowerCase() || !/^(\/?$|\?)/.test(rest)) return undefined;
  // What is typed without "http://" leads there by the way it did.
  const isWeb = [url, now].every(address => schemeOf(address) !== 'mailto:');
  const scheme = isWeb && !schemeOf(after) && schemeOf(url);
  return (scheme ? `${scheme}//${withoutScheme(now)}` : now) + rest.replace(/^\//, '');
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
