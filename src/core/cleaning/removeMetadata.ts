import { allDicts } from '../pdf/cleanup';
import { deleteEntries, dictAt, dictsAt, entryAt, infoOf, nameAt, nameText } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { notedPictures } from '../pictures/notedPictures';

/** What programs tell of a document, or keep in it for themselves: also where pictures came from, and for whom a part is. */
const OF_PROGRAMS = ['Metadata', 'Thumb', 'PieceInfo', 'LastModified', 'OPI', 'DPM'];
/**
 * What they add to pages and drawings bears their name: "PTEX.FileName" and others tell the path of the file that was
 * placed, and who made it.
 */
const NAMED_BY_PROGRAM = /^[a-z]{4,}[._:]/i;

export const hasMetadata = (doc: PDFDocument) => !!infoOf(doc) || !!entryAt(doc.catalog, 'Metadata');

/** What the editor keeps for itself is for `forgetEditing`. */
export function removeMetadata(doc: PDFDocument) {
  const { catalog, context } = doc;
  delete context.trailerInfo.Info;
  for (const dict of allDicts(doc)) {
    deleteEntries(dict, ...OF_PROGRAMS);
    const isDrawn = nameAt(dict, 'Type') === 'Page' || ['Form', 'Image'].includes(nameAt(dict, 'Subtype') ?? '');
    for (const key of isDrawn ? dict.keys() : []) if (NAMED_BY_PROGRAM.test(nameText(key))) dict.delete(key);
    // The tags of combined files have the properties of each. A colour profile's are a plain text.
    if (dictAt(dict, 'Info')) deleteEntries(dict, 'Info');
  }
  // Where pages were fetched from, and by whom articles were written.
  deleteEntries(catalog, 'SpiderInfo');
  deleteEntries(dictAt(catalog, 'Names'), 'IDS', 'URLS');
  for (const article of dictsAt(catalog, 'Threads')) deleteEntries(article, 'I');
  for (const picture of notedPictures(doc)) picture.forget();
}
