import type { Losses } from '../document/losses';
import { annotations } from '../pdf/annotations';
import { dropNamedLooks, shownIn } from '../pdf/namedLooks';
import { asDict, deleteEntries, dictAt, entryAt, nameAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../pdf/pdflib';
import { loseAnnotations } from './loseAnnotations';

/** All other annotations are comments, or their windows. What is marked for redaction is to keep its mark. */
const NOT_COMMENTS: readonly (string | undefined)[] = ['Link', 'Widget', 'Redact'];

const kindOf = (dict: PDFDict | undefined) => nameAt(dict, 'Subtype');
const isWindow = (dict: PDFDict) => kindOf(dict) === 'Popup';

/** Without their windows. */
export const commentsOn = (page: PDFPage) =>
  annotations(page).filter(({ dict }) => !isWindow(dict) && !NOT_COMMENTS.includes(kindOf(dict)));

/** Takes out all comments with their answers and windows. */
export function removeComments(doc: PDFDocument, losses: Losses): number {
  // The window of a link stays with it.
  const goes = (dict: PDFDict) => !NOT_COMMENTS.includes(kindOf(isWindow(dict) ? dictAt(dict, 'Parent') : dict));
  let removed = 0;
  for (const page of doc.getPages()) {
    removed += commentsOn(page).length;
    // Each comment goes, whatever it answers.
    for (const { dict } of annotations(page)) deleteEntries(dict, 'IRT', 'RT');
    loseAnnotations(page, ({ dict }) => goes(dict), losses);
  }
  // An answer may stand on no page: an action or a tag could still lead to it.
  const shown = new Set(doc.getPages().flatMap(page => annotations(page).map(({ dict }) => dict)));
  for (const [ref, object] of doc.context.enumerateIndirectObjects()) {
    const dict = asDict(object);
    if (dict && entryAt(dict, 'Rect') && kindOf(dict) && !shown.has(dict) && goes(dict)) doc.context.delete(ref);
  }
  dropNamedLooks(doc, () => {
    const left = shownIn(doc);
    return look => !left.has(look);
  });
  return removed;
}
