import { disownStructure } from '../accessibility/storedAccessibility';
import { writeStoredZones } from '../accessibility/zones/storedZones';
import { DATA_KEY, IMAGE_KEY } from '../comments/file/storedComment';
import { makeAllContent } from '../decorations/makeAllContent';
import { allDicts } from '../pdf/cleanup';
import { deleteEntries } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { FIGURE_KEY, TOC_KEY, ZONE_KEY } from '../structure/ownKeys';

/** On comments, links, tables of contents and tags. */
const OWN_KEYS = [DATA_KEY, IMAGE_KEY, TOC_KEY, ZONE_KEY, FIGURE_KEY, 'OPdfLink', 'OPdfContents'];

/**
 * Takes out what the editor keeps in a file to go on working on it. What it has made of that stays, such as comments, and
 * tags with the descriptions of pictures.
 */
export function forgetEditing(doc: PDFDocument) {
  makeAllContent(doc);
  disownStructure(doc);
  for (const page of doc.getPages()) writeStoredZones(page, []);
  for (const dict of allDicts(doc)) deleteEntries(dict, ...OWN_KEYS);
  deleteEntries(doc.catalog, 'OPdfReview');
}
