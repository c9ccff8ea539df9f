import type { PDFDocument, PDFPage } from '../../../core/pdf/pdflib';
import { layPictureUnder } from '../../../core/pictures/layPictureUnder';
import type { PrintedParts } from '../../../core/printing/preparePrint';
import type { UnreadPage, UnreadPages } from './unreadPages';

/** Gives a JPEG of the page's visible box, not turned; nothing for a page that the screen can't show either. */
export type DrawUnread = (page: UnreadPage, comments: boolean) => Promise<Uint8Array | undefined>;

/**
 * Gives what is to be called before a page is painted: one that is blank because only the engine can read it gets its
 * picture then. A preview shows few of them.
 */
export function completePages(
  doc: PDFDocument,
  { comments, fieldsOnly }: PrintedParts,
  unread: UnreadPages['pages'],
  draw: DrawUnread,
) {
  const waiting = new Map(Array.from(unread, ([index, page]) => [doc.getPage(index), page]));
  const complete = new Map<PDFPage, Promise<void>>();
  async function lay(page: PDFPage, wanted: UnreadPage) {
    const picture = await draw(wanted, comments);
    if (picture) await layPictureUnder(page, picture);
  }
  return async (page: PDFPage) => {
    const wanted = waiting.get(page);
    // Nobody can tell the answers from the rest of a page that only the engine can read.
    if (!wanted || fieldsOnly) return;
    const laid = complete.get(page) ?? lay(page, wanted);
    complete.set(page, laid);
    await laid;
  };
}
