import type { Losses } from '../build/losses';
import type { PageAnnotation } from '../pdf/annotations';
import { deleteEntries } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { deleteAnnotations } from '../redaction/redactBeside';

/** Deletes annotations of a page, and notes all that they leave behind. */
export function loseAnnotations(page: PDFPage, going: readonly PageAnnotation[], losses: Losses) {
  if (going.length === 0) return;
  losses.files.push(...deleteAnnotations(page, going));
  losses.annotations = true;
  // It may show them.
  deleteEntries(page.node, 'Thumb');
}
