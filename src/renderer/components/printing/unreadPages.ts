// Of a damaged file, only the rendering engine can read the pages. They are printed as the pictures that it draws.
import { shownComments } from '../../../core/comments/shownComments';
import type { PageRef } from '../../../core/document/pageRef';
import { enginePage } from '../../pdf/engine';
import type { DrawPage } from '../../pdf/pageHelp';
import type { DocumentSource } from '../../pdf/source';
import type { AppWindow } from '../../window/appWindow';

/** By their places in the list. One that the engine can't find either stays blank, as on the screen. */
export async function unreadPages(app: AppWindow, pages: readonly PageRef[]) {
  const unread = new Map<number, PageRef>();
  for (const [index, page] of pages.entries()) {
    const source = app.doc.source(page.sourceId);
    const isFound = () => source && enginePage(source.pdf, page.pageIndex).catch(() => undefined);
    if (source?.damaged && (await isFound())) unread.set(index, page);
  }
  return unread;
}

/** With the comments that are not in the picture: those that were made or changed here. */
export function withoutPictured({ takenComments, ...page }: PageRef): PageRef {
  const { marks, drawn } = shownComments({ ...page, ...(takenComments && { takenComments }) }, {});
  const added = new Set([...marks, ...drawn.map(({ comment }) => comment)]);
  return { ...page, annotations: page.annotations.filter(comment => added.has(comment)) };
}

export const drawerFor =
  (app: AppWindow): DrawPage =>
  async (page, ...wanted) => {
    const { drawPagePicture } = await import('../../pdf/pagePictures');
    return drawPagePicture(app.doc.source(page.sourceId) as DocumentSource, page, ...wanted);
  };
