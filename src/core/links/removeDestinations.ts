/*
 * Counts the named destinations of a document, or removes them after putting the explicit places
 * into the jumps that used them.
 */
import { allDicts } from '../pdf/cleanup';
import { cloneDirect } from '../pdf/cloneDirect';
import { deleteEntries, dictAt, nameAt, objectAt, setEntry } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { destName, NamedDestinations } from './destinations';

export const countDestinations = (doc: PDFDocument) => new NamedDestinations(doc.catalog).all.length;

/** Takes out the names of places. What jumps there by name does so without it. */
export function removeDestinations(doc: PDFDocument): number {
  const { catalog, context } = doc;
  const names = new NamedDestinations(catalog);
  for (const dict of allDicts(doc)) {
    // A GoTo action has its destination in D, while links and outline items have it in Dest.
    const key = nameAt(dict, 'S') === 'GoTo' ? 'D' : 'Dest';
    const dest = objectAt(dict, key);
    if (!dest || destName(dest) === undefined) continue;
    const place = names.explicit(dest);
    setEntry(dict, key, place && cloneDirect(place, context));
  }
  // Names can be in the tree under Names or in the catalog's older Dests dictionary.
  deleteEntries(dictAt(catalog, 'Names'), 'Dests');
  deleteEntries(catalog, 'Dests');
  return names.all.length;
}
