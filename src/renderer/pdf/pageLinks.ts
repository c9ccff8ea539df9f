// The links that a file itself carries, as the rendering engine reads them.
import { normalizeRect, type Point, type Rect } from '../../core/document/geometry';
import { isSafeUrl, normalizeUrl } from '../../core/links/addresses';
import { viewPoint } from '../../core/links/bookmarks';
import { type RemoteFile, remoteFile } from '../../core/links/remoteFile';
import { type EngineDocument, enginePage } from './engine';

export interface DestPoint {
  pageIndex: number;
  /** In page space: what comes to the top of the view. */
  point: Point | null;
}

export type LinkAim =
  { attachment: string } | { command: string } | RemoteFile | { url: string } | { target: DestPoint };

/** `id` is the annotation's `objectId`. */
export type PageLink = { rect: Rect; id: string } & LinkAim;

/**
 * The part of an engine annotation that is read here. Which optional field is filled decides, in
 * `aimOf`, what the link leads to.
 */
interface EngineLink {
  subtype: string;
  id: string;
  rect: Rect;
  url?: string;
  unsafeUrl?: string;
  dest?: unknown;
  action?: string;
  attachment?: { filename: string };
}

/**
 * Keyed weakly, so the readings of a document can go when it does. Promises are kept rather than
 * results, so callers that ask while a page is still being read share that one reading.
 */
const links = new WeakMap<EngineDocument, Map<number, Promise<PageLink[]>>>();

/** Read once for each page. It never fails: a page whose annotations can't be read has none. */
export function pageLinks(pdf: EngineDocument, pageIndex: number): Promise<PageLink[]> {
  const ofDocument = links.get(pdf) ?? new Map<number, Promise<PageLink[]>>();
  // The `catch` comes before the promise is stored: a failed reading is kept as an empty list and
  // isn't tried again.
  const reading = ofDocument.get(pageIndex) ?? readLinks(pdf, pageIndex).catch(() => []);
  links.set(pdf, ofDocument.set(pageIndex, reading));
  return reading;
}

async function readLinks(pdf: EngineDocument, pageIndex: number) {
  const annotations: EngineLink[] = await (await enginePage(pdf, pageIndex)).getAnnotations();
  const found = annotations.filter(({ subtype }) => subtype === 'Link');
  // `Promise.all` keeps the order of `found`, so the same index below pairs a link with its aim.
  const aims = await Promise.all(found.map(link => aimOf(pdf, link)));
  return found.flatMap(({ id, rect }, index) => {
    const aim = aims[index];
    // A link without an aim is left out altogether.
    return aim ? [{ id, rect: normalizeRect(...rect), ...aim }] : [];
  });
}

async function aimOf(pdf: EngineDocument, link: EngineLink): Promise<LinkAim | undefined> {
  const { attachment, action, dest, url, unsafeUrl } = link;
  if (attachment) return { attachment: attachment.filename };
  // A refused `url` ends here: neither `unsafeUrl` nor `dest` is tried instead.
  if (url) return isSafeUrl(url) ? { url } : undefined;
  if (unsafeUrl) {
    const address = /^www\./i.test(unsafeUrl) && normalizeUrl(unsafeUrl);
    return address ? { url: address } : remoteFile(unsafeUrl);
  }
  // A destination takes precedence over a named action.
  if (action && !dest) return { command: action };
  const target = await resolveDest(pdf, dest);
  return target && { target };
}

/** Of a name, or of an explicit destination. */
export async function resolveDest(pdf: EngineDocument, dest: unknown): Promise<DestPoint | undefined> {
  try {
    const explicit: unknown = typeof dest === 'string' ? await pdf.getDestination(dest) : dest;
    if (!Array.isArray(explicit) || explicit.length === 0) return undefined;
    const [page, fit, ...numbers] = explicit;
    const pageIndex = typeof page === 'number' ? page : await pdf.getPageIndex(page);
    // Put as a negation so that NaN is refused too. Of 3 pages, indexes 0 to 2 pass.
    if (!(pageIndex >= 0 && pageIndex < pdf.numPages)) return undefined;
    // `[page, {name: 'XYZ'}, 50, 700, 0]` is passed on as `['XYZ', 50, 700, 0]`.
    return { pageIndex, point: viewPoint([fit?.name, ...numbers]) };
  } catch {
    return undefined;
  }
}
