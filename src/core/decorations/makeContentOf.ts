// The editor draws headers and watermarks anew from a file's settings, on every page that the document then has.

import { CONDITIONAL_KEY, editorGroups, layerProperties } from '../document/readLayers';
import { dropLayers } from '../layers/dropUnusedLayers';
import { deleteEntries, entryAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { LAYER_KEY, LAYER_KEYS } from '../redaction/ownLayer';

/**
 * What was drawn by settings stays, as content like any other, but for `kept`: what pages draw of added objects that can
 * still be edited.
 */
export function makeContentOf(copy: Pick<SourceCopy, 'catalog' | 'dicts'>, kept: ReadonlySet<PDFDict> = new Set()) {
  const { context } = copy.catalog;
  const properties = layerProperties(copy);
  const own = editorGroups(copy);
  if (properties) dropLayers(properties, own);
  // A membership without layers, which always shows what refers to it.
  for (const ref of own) context.assign(ref, context.obj({ Type: 'OCMD' }));
  for (const dict of copy.dicts()) {
    if (entryAt(dict, LAYER_KEY) && !kept.has(dict)) deleteEntries(dict, ...LAYER_KEYS);
    // A watermark for the screen or for paper alone stays a layer, now one of the file's.
    deleteEntries(dict, CONDITIONAL_KEY);
  }
}
