// The links that a file itself carries, as the rendering engine reads them.

import { isSafeUrl, normalizeUrl } from '../../../core/document/addresses';
import { viewPoint } from '../../../core/document/bookmarks';
import { type FormAction, isFormAction } from '../../../core/forms/actions/formAction';
import { normalizeRect, type Point, type Rect } from '../../../core/geometry/geometry';
import type { LinkStyle } from '../../../core/links/newLink';
import { type RemoteFile, remoteFile } from '../../../core/links/remoteFile';
import { type EngineDocument, enginePage, oncePerIndex } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { clickActions } from './fileActions';

interface DestPoint {
  pageIndex: number;
  /** In page space: what comes to the top of the view. */
  point: Point | null;
}

type LinkAim =
  /** What it does to the form and after that, each kind once. */
  | { actions: FormAction['kind'][] }
  | { attachment: string }
  | { command: string }
  | RemoteFile
  | { url: string }
  /** `place` is the name by which it was given; alone where the file has no such destination. */
  | { target: DestPoint; place?: string }
  | { place: string };

/** `id` is the annotation's `objectId`. A border that the engine draws by itself is not told. */
export type PageLink = { rect: Rect; id: string; border?: LinkBorder } & LinkAim;

interface EngineLink {
  subtype: string;
  id: string;
  rect: Rect;
  url?: string;
  unsafeUrl?: string;
  dest?: unknown;
  action?: string;
  attachment?: { filename: string };
  hasAppearance?: boolean;
  color?: ArrayLike<number> | null;
  borderStyle?: { width: number; style: number };
}

export type LinkBorder = Pick<LinkStyle, 'visible' | 'color' | 'width' | 'dash'>;

/** By the engine's numbers. */
const DASHES: Readonly<Record<number, LinkStyle['dash']>> = { 2: 'dashed', 5: 'underline' };

function borderOf({ hasAppearance, color, borderStyle }: EngineLink): LinkBorder | undefined {
  const { width = 0, style = 1 } = borderStyle ?? {};
  // No colour at all is a transparent one.
  if (hasAppearance || !color || !(width > 0)) return undefined;
  const [red = 0, green = 0, blue = 0] = Array.from(color, part => part / 255);
  return {
    visible: true,
    color: [red, green, blue],
    width: width >= 3 ? 3 : width >= 2 ? 2 : 1,
    dash: DASHES[style] ?? 'solid',
  };
}

/** Never fails: a page whose annotations can't be read has no links. */
export const pageLinks = oncePerIndex((source: DocumentSource, pageIndex) =>
  readLinks(source, pageIndex).catch((): PageLink[] => []),
);

async function readLinks(source: DocumentSource, pageIndex: number): Promise<PageLink[]> {
  const { pdf } = source;
  const annotations: EngineLink[] = await (await enginePage(pdf, pageIndex)).getAnnotations();
  const found = annotations.filter(({ subtype }) => subtype === 'Link');
  const aims = await Promise.all(found.map(async link => (await aimOf(pdf, link)) ?? formAim(source, link)));
  return found.flatMap((link, index) => {
    const aim = aims[index];
    const border = borderOf(link);
    return aim ? [{ id: link.id, rect: normalizeRect(...link.rect), ...(border && { border }), ...aim }] : [];
  });
}

async function aimOf(pdf: EngineDocument, link: EngineLink): Promise<LinkAim | undefined> {
  const { attachment, action, dest, url, unsafeUrl } = link;
  if (attachment) return { attachment: attachment.filename };
  if (url) return isSafeUrl(url) ? { url } : undefined;
  if (unsafeUrl) {
    const address = /^www\./i.test(unsafeUrl) && normalizeUrl(unsafeUrl);
    return address ? { url: address } : remoteFile(unsafeUrl);
  }
  if (action && !dest) return { command: action };
  const target = await resolveDest(pdf, dest);
  const named = typeof dest === 'string' && { place: dest };
  return target ? { target, ...named } : named || undefined;
}

/** The engine knows nothing of most of them. */
async function formAim(source: DocumentSource, { id }: EngineLink): Promise<LinkAim | undefined> {
  const actions = await clickActions(source, id, index => index + 1);
  return actions.some(isFormAction) ? { actions: [...new Set(actions.map(({ kind }) => kind))] } : undefined;
}

/** Of a name, or of an explicit destination. */
async function resolveDest(pdf: EngineDocument, dest: unknown): Promise<DestPoint | undefined> {
  try {
    const explicit: unknown = typeof dest === 'string' ? await pdf.getDestination(dest) : dest;
    if (!Array.isArray(explicit) || explicit.length === 0) return undefined;
    const [page, fit, ...numbers] = explicit;
    const pageIndex = typeof page === 'number' ? page : await pdf.getPageIndex(page);
    if (!(pageIndex >= 0 && pageIndex < pdf.numPages)) return undefined;
    return { pageIndex, point: viewPoint([fit?.name, ...numbers]) };
  } catch {
    return undefined;
  }
}
