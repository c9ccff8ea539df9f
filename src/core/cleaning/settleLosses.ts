import { dropFiles } from '../attachments/carryAttachments';
import { concernTags, type Losses } from '../document/losses';
import { formOf } from '../forms/file/fieldTree';
import { dropDrawings } from '../forms/file/rebuildAcroForm';
import { deleteEntries, nameText } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { dropUndrawn } from '../redaction/dropUndrawn';
import { forgetLetters } from '../redaction/fonts/forgetLetters';
import { finishStructure } from '../structure/finishStructure';
import { KEPT_OF_CUT } from './carryCatalogue';

/** Takes out what repeats the things that were removed from a finished document. `onRefusal` hears of fonts that keep letters. */
export function settleLosses(doc: PDFDocument, losses: Losses, onRefusal: (reason: unknown) => void = () => {}) {
  dropFiles(doc, losses.files);
  if (concernTags(losses)) finishStructure(doc, losses.tags);
  dropUndrawn(doc, losses.drawings);
  if (losses.drawings.size) dropDrawings(formOf(doc));
  if (losses.letters.size) forgetLetters(doc, losses.letters, onRefusal);
  if (losses.tags.pages.size === 0) return;
  // Other programs' records may hold the pages as they were.
  for (const key of doc.catalog.keys().map(nameText))
    if (!['Type', 'Pages', ...KEPT_OF_CUT].includes(key)) deleteEntries(doc.catalog, key);
}
