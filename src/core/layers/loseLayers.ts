import { dropCopies } from '../comments/redactBeside';
import { type Losses, loseContent } from '../document/losses';
import { formOf } from '../forms/file/fieldTree';
import { dropDrawings } from '../forms/file/rebuildAcroForm';
import type { PDFDocument, PDFRef } from '../pdf/pdflib';
import { flattenLayers } from './flattenLayers';

/** Makes layers final, and notes what has gone with the hidden ones. */
export async function loseLayers(out: PDFDocument, layers: readonly PDFRef[], losses: Losses) {
  const hidden = await flattenLayers(out, layers, losses.letters);
  if (hidden.pages.size) dropDrawings(formOf(out));
  losses.files.push(...hidden.files);
  for (const [form, lost] of hidden.forms) losses.tags.forms.set(form, lost);
  for (const [page, lost] of hidden.pages) {
    loseContent(losses, page, lost);
    losses.files.push(...dropCopies(page));
  }
}
