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

const stepsOf = (path: string) => path.replace(/[\\/]+$/, '').split(/[\\/]/);

/** From the document's folder, where there is one and the target is on the same drive. */
export function relativeLinkPath(folder: string | undefined, target: string): string {
  if (!folder) return target;
  const [from, to] = [stepsOf(folder), stepsOf(target)];
  let common = 0;
  while (common < to.length - 1 && from[common]?.toLowerCase() === to[common]?.toLowerCase()) common++;
  // Network paths stay whole; beneath the root of a system without drives, the first folder stands for the drive.
  if (/^[\\/]{2}/.test(target) || common <= (to[0] ? 0 : 1)) return target;
  return [...from.slice(common).map(() => '..'), ...to.slice(common)].join('/');
}

/** The path that a link means, with the separator of the folder's system. */
export function resolveLinkPath(folder: string | undefined, path: string): string {
  const separator = (folder ?? path).match(/^\/(?!\/)/) ? '/' : '\\';
  // So do PDFs name the drives of Windows.
  if (separator === '\\') path = path.replace(/^\/([a-z])(?=\/)/i, '$1:');
  const isAbsolute = /^([a-z]:[\\/]|[\\/]{2})/i.test(path) || (separator === '/' && path.startsWith('/'));
  if (!folder || isAbsolute) return path.replace(/[\\/]/g, separator);
  const steps = stepsOf(folder);
  // On a server the way up ends at the folder that it shares: above lie other servers.
  const root = /^[\\/]{2}/.test(folder) ? 4 : 1;
  for (const step of stepsOf(path)) {
    if (step !== '..') steps.push(...(step && step !== '.' ? [step] : []));
    else if (steps.length > root) steps.pop();
  }
  return steps.join(separator);
}
