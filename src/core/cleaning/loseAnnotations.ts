import { removeWithAnswers } from '../comments/redactBeside';
import type { Losses } from '../document/losses';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { deleteEntries } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';

/** Deletes annotations of a page with their answers and windows, and notes what they leave behind. */
export function loseAnnotations(page: PDFPage, goes: (annotation: PageAnnotation) => boolean, losses: Losses) {
  const before = annotations(page).length;
  losses.files.push(...removeWithAnswers(page, goes));
  if (annotations(page).length === before) return;
  losses.annotations = true;
  // The thumbnail may show the annotations.
  deleteEntries(page.node, 'Thumb');
}
