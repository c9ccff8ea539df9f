import { disownStructure } from '../accessibility/storedAccessibility';
import { FIGURE_KEY, ZONE_KEY } from '../accessibility/structure/ownKeys';
import { writeStoredZones } from '../accessibility/zones/storedZones';
import { DATA_KEY, IMAGE_KEY } from '../comments/file/storedComment';
import { makeContentOf } from '../decorations/makeContentOf';
import { FILES_KEY, SETTINGS_KEY } from '../decorations/settingsInFile';
import { TOC_KEY } from '../pages/toc/tocMark';
import { allDicts } from '../pdf/cleanup';
import { deleteEntries, dictAt, entryAt, infoOf, itemsAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { forgetNotes } from './forgetNotes';

/** What the programs that made a document tell of it, or keep in it for themselves. */
const OF_PROGRAMS = ['Metadata', 'Thumb', 'PieceInfo', 'LastModified'];
/** Where pages were fetched from (ISO 32000-1, 14.10). */
const OF_CAPTURES = { catalog: ['SpiderInfo'], names: ['IDS', 'URLS'] };
/** What the editor keeps to change its comments, links and tables of contents later. */
const OWN = [DATA_KEY, IMAGE_KEY, TOC_KEY, 'OPdfLink', 'OPdfContents'];

export const hasMetadata = (doc: PDFDocument) => !!infoOf(doc) || !!entryAt(doc.catalog, 'Metadata');

/** All but what the editor needs to make its tags: see `forgetZones`. */
export function removeMetadata(doc: PDFDocument) {
  makeAllContent(doc);
  delete doc.context.trailerInfo.Info;
  for (const dict of allDicts(doc)) deleteEntries(dict, ...OF_PROGRAMS, ...OWN);
  deleteEntries(doc.catalog, 'OPdfReview', ...OF_CAPTURES.catalog);
  deleteEntries(dictAt(doc.catalog, 'Names'), ...OF_CAPTURES.names);
  forgetNotes(doc);
}

/** What the editor has added to pages can't be changed any more, and it draws no header a second time. */
export function makeAllContent(doc: PDFDocument) {
  const { catalog } = doc;
  makeContentOf({ catalog, dicts: () => allDicts(doc) });
  deleteEntries(catalog, SETTINGS_KEY, FILES_KEY);
  if (itemsAt(dictAt(catalog, 'OCProperties'), 'OCGs').length === 0) deleteEntries(catalog, 'OCProperties');
}

/** The tags stay as they are, with the descriptions of pictures: these are for readers. */
export function forgetZones(doc: PDFDocument) {
  disownStructure(doc);
  for (const page of doc.getPages()) writeStoredZones(page, []);
  for (const dict of allDicts(doc)) deleteEntries(dict, ZONE_KEY, FIGURE_KEY);
}
