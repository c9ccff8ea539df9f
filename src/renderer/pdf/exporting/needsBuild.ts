import { formOf } from '../../../core/forms/file/fieldTree';
import { annotations } from '../../../core/pdf/annotations';
import { nameAt, objectAt } from '../../../core/pdf/objects';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { createPauses } from '../drawing/inTurn';

/** Marks for redaction, and fields, which the form may have lost. */
const TO_BUILD = new Set<string | undefined>(['Redact', 'Widget']);

/**
 * Whether something in a file is to be drawn, hidden or taken out before it becomes one of another format. Without that, a
 * build would show the same, and takes longer than most exports.
 */
export async function needsBuild(doc: PDFDocument): Promise<boolean> {
  if (formOf(doc) || objectAt(doc.catalog, 'OCProperties')) return true;
  const pause = createPauses();
  for (const page of doc.getPages()) {
    const wait = pause();
    if (wait) await wait;
    if (annotations(page).some(({ dict }) => TO_BUILD.has(nameAt(dict, 'Subtype')))) return true;
  }
  return false;
}
