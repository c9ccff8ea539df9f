// Of a damaged file, only the rendering engine can read the pages. They are printed as the pictures that it draws.
import { shownComments } from '../../../core/comments/shownComments';
import type { PageRef } from '../../../core/document/pageRef';
import { layerStatesOf } from '../building/buildDocument';
import { pageViewFor } from '../editing/pageView';
import { copyOf, type EngineDocument } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import type { DrawnFile, PageLook } from './sheetDrawer';

export interface UnreadPage {
  /** The place of its file among the `files`. */
  file: number;
  pageIndex: number;
  look: PageLook;
}

export interface UnreadPages {
  files: readonly DrawnFile[];
  /** By their places in the document to print, where they are blank: see `completePages`. */
  pages: ReadonlyMap<number, UnreadPage>;
}

/** Nothing for a document without such pages. It may have been closed since. */
export async function unreadPages(
  pages: readonly PageRef[],
  sources: readonly DocumentSource[],
): Promise<UnreadPages | undefined> {
  const files = new Map<EngineDocument, DrawnFile>();
  const unread = new Map<number, UnreadPage>();
  for (const [index, page] of pages.entries()) {
    const source = sources.find(({ id }) => id === page.sourceId);
    if (!source?.damaged) continue;
    const { pdf, pageIndex, box } = await pageViewFor(page, source);
    if (!files.has(pdf)) files.set(pdf, await fileOf(pdf, source));
    const look = { box, without: shownComments(page, {}).without, zones: page.redactions };
    unread.set(index, { file: [...files.keys()].indexOf(pdf), pageIndex, look });
  }
  return unread.size ? { files: [...files.values()], pages: unread } : undefined;
}

async function fileOf(pdf: EngineDocument, source: DocumentSource): Promise<DrawnFile> {
  const { forEngine, withoutAttachmentLock } = await import('../opening/readSource');
  const { bytes, password, id } = source;
  const layers = (await layerStatesOf([source])).get(id);
  // An edited page is printed as its preview shows it.
  if (pdf !== source.pdf) return { bytes: await pdf.getData(), layers };
  const unlocked = password ? undefined : await withoutAttachmentLock(bytes);
  if (unlocked) return { bytes: unlocked, layers };
  const given = await forEngine(bytes, password);
  return { bytes: await copyOf(given.bytes), password: given.password, layers };
}

/** With the comments that are not in the picture: those that were made or changed here. */
export function withoutPictured({ takenComments, ...page }: PageRef): PageRef {
  const { marks, drawn } = shownComments({ ...page, ...(takenComments && { takenComments }) }, {});
  const added = new Set([...marks, ...drawn.map(({ comment }) => comment)]);
  return { ...page, annotations: page.annotations.filter(comment => added.has(comment)) };
}
