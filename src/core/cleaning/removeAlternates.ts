import type { Losses } from '../document/losses';
import { allDicts, refsFrom } from '../pdf/cleanup';
import { deleteEntries, entryAt, nameAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';

export const withAlternates = (doc: PDFDocument) =>
  allDicts(doc).filter(dict => nameAt(dict, 'Subtype') === 'Image' && entryAt(dict, 'Alternates'));

/** Takes out what a picture is to be replaced by on paper or on other screens. */
export function removeAlternates(doc: PDFDocument, losses: Losses): number {
  const pictures = withAlternates(doc);
  for (const picture of pictures) {
    for (const ref of refsFrom(doc.context, [entryAt(picture, 'Alternates')])) losses.drawings.add(ref);
    deleteEntries(picture, 'Alternates');
  }
  return pictures.length;
}
