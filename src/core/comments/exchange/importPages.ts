/*
 * Has importedPage read the pages one after another and adds up what they bring. Comments on pages
 * from pageCount on are counted but left out, along with their drawings.
 */
import type { Binaries } from '../../document/binaries';
import type { PDFPage } from '../../pdf/pdflib';
import type { Annotation } from '../annotation';
import type { ImportedComments } from './importedComments';
import { importedPage } from './importedPage';

/** What the pages of another file bring, each for the page at its index. `ready` as `importedPage` has it. */
export async function importPages(
  pages: Iterable<readonly [index: number, page: PDFPage, ready?: ReadonlyMap<number, Annotation>]>,
  pageCount: number,
  binaries: Pick<Binaries, 'keep'>,
) {
  const byPage = new Map<number, readonly Annotation[]>();
  const ignoredKinds: string[] = [];
  const drawings = new Map<string, Uint8Array>();
  let [imported, outside] = [0, 0];
  let hasLostFiles = false;
  for (const [index, page, ready] of pages) {
    const { comments, ignored, drawings: ofPage, hasLostFile } = await importedPage(page, binaries, ready);
    ignoredKinds.push(...ignored);
    if (index >= pageCount) outside += comments.length;
    else if (comments.length) {
      // A second page with the same index would replace the first, so callers give each valid
      // index once.
      byPage.set(index, comments);
      for (const [id, drawing] of ofPage) drawings.set(id, drawing);
      imported += comments.length;
      hasLostFiles ||= hasLostFile;
    }
  }
  // The kinds are listed once per annotation, repeats included, so their number is a count: two
  // comments outside and one unreadable annotation make 3 ignored.
  return {
    byPage,
    imported,
    ignored: outside + ignoredKinds.length,
    ignoredKinds,
    outside,
    drawings,
    ...(hasLostFiles && { isIncomplete: true as const }),
  } satisfies ImportedComments;
}
