import { allDicts } from '../pdf/cleanup';
import { deleteEntries, dictAt, itemsAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { makeContentOf } from './makeContentOf';
import { FILES_KEY, SETTINGS_KEY } from './settingsInFile';

/** What the editor has added to a finished document can't be changed any more, and it draws no header a second time. */
export function makeAllContent(doc: PDFDocument) {
  const { catalog } = doc;
  makeContentOf({ catalog, dicts: () => allDicts(doc) });
  deleteEntries(catalog, SETTINGS_KEY, FILES_KEY);
  if (itemsAt(dictAt(catalog, 'OCProperties'), 'OCGs').length === 0) deleteEntries(catalog, 'OCProperties');
}
