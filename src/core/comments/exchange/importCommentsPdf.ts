/*
 * Reads the comments of another PDF through importPages, then goes back to its pages for what only
 * they can tell: how each sheet lies, and what words lie under each mark. The words are kept by
 * comment id and the sheets by page index, so that both can be matched with the comments
 * afterwards.
 */
import type { Binaries } from '../../document/binaries';
import { pageSize } from '../../geometry/pageSize';
import { lastXref, openPdf } from '../../pdf/openPdf';
import { pageRotation, visibleBox } from '../../pdf/pageBoxes';
import type { TurnedPage } from '../../placed/placeOnSheet';
import type { ImportedComments } from './importedComments';
import { importPages } from './importPages';
import { lettersOn, type MarkedWords, markedWords } from './markedWords';

/** The comments of another version of the document, each for the same place, and the words that they mark there. */
export async function importCommentsPdf(
  bytes: Uint8Array,
  password: string | undefined,
  pageCount: number,
  binaries: Pick<Binaries, 'keep'>,
): Promise<ImportedComments> {
  const doc = await openPdf(bytes, password);
  const found = await importPages(doc.getPages().entries(), pageCount, binaries);
  const pages = doc.getPages();
  const words = new Map<string, MarkedWords>();
  const sheets = new Map<number, TurnedPage>();
  for (const [index, comments] of found.byPage) {
    const marks = comments.filter(comment => 'quads' in comment);
    const page = pages[index];
    if (page) sheets.set(index, { size: pageSize(visibleBox(page), pageRotation(page)), rotation: 0 });
    // Letters are looked up only on pages that have marks.
    const letters = page && marks.length ? lettersOn(page) : [];
    for (const mark of marks) {
      const marked = markedWords(letters, mark);
      if (marked) words.set(mark.id, marked);
    }
  }
  // The copies keep their ids, or the words gathered above would no longer be found for them.
  const byPage = Array.from(found.byPage, ([index, comments]) => {
    return [index, comments.map(comment => ({ ...comment, migrated: 'unset' as const }))] as const;
  });
  return { ...found, byPage: new Map(byPage), words, sheets, ...(!lastXref(doc) && { isIncomplete: true }) };
}
