import { groupsAt, layerKey, layerProperties } from '../document/readLayers';
import type { PDFDocument } from '../pdf/pdflib';
import { reachedFrom } from './dropUnusedLayers';

/** The first page that has each layer of a file, from 0, by layer key. */
export function firstPages(doc: PDFDocument): ReadonlyMap<string, number> {
  const layers = groupsAt(layerProperties(doc), 'OCGs');
  const found = new Map<string, number>();
  for (const [index, page] of doc.getPages().entries()) {
    if (found.size === layers.length) break;
    const reached = reachedFrom(doc.context, [page]);
    for (const ref of layers) if (reached.has(ref) && !found.has(layerKey(ref))) found.set(layerKey(ref), index);
  }
  return found;
}
