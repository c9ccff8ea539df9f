import type { PageRef } from '../../../core/document/pageRef';
import type { PDFDocument, PDFPage } from '../../../core/pdf/pdflib';
import { layPictureUnder } from '../../../core/pictures/layPictureUnder';
import type { PrintedParts } from '../../../core/printing/preparePrint';
import type { DrawnAnnotations } from '../pageHelp';

/** A JPEG of the page's visible box, not turned. */
export type PictureOf = (
  page: PageRef,
  zones: PageRef['redactions'],
  annotations: DrawnAnnotations,
) => Promise<Uint8Array>;

/** To be called before a page is painted. */
export type CompletePage = (page: PDFPage) => Promise<void> | undefined;

/**
 * Of a damaged file, only the rendering engine can read the pages. They are blank in the document to print, but for what
 * the user has added, and each gets its picture when the first sheet wants it: a preview shows few of them.
 */
export function completePages(
  doc: PDFDocument,
  { comments, fieldsOnly }: PrintedParts,
  unread: ReadonlyMap<number, PageRef> = new Map(),
  pictureOf?: PictureOf,
): CompletePage {
  const records = new Map(Array.from(unread, ([index, record]) => [doc.getPage(index), record]));
  const complete = new Map<PDFPage, Promise<void>>();
  async function lay(page: PDFPage, record: PageRef, pictureOf: PictureOf) {
    await layPictureUnder(page, await pictureOf(record, record.redactions, comments ? 'all' : 'fields'));
  }
  return page => {
    const record = records.get(page);
    // Nobody can tell the answers from the rest of such a page.
    if (!record || !pictureOf || fieldsOnly) return undefined;
    const laid = complete.get(page) ?? lay(page, record, pictureOf);
    complete.set(page, laid);
    return laid;
  };
}
