import type { Losses } from '../document/losses';
import { layerProperties, layersOfFiles, shownBy } from '../document/readLayers';
import { loseLayers } from '../layers/loseLayers';
import { asDict, dictAt, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';

/** The layers that are off when the document opens. What the editor has added is never one of them. */
export function hiddenLayerRefs(doc: PDFDocument) {
  const isShown = shownBy(dictAt(layerProperties(doc), 'D'));
  return layersOfFiles(doc).filter(layer => !isShown(layer));
}

/** Of those that are still in it: whoever gets the file can show them. */
export const hiddenLayerNames = (doc: PDFDocument) =>
  hiddenLayerRefs(doc).map(layer => textAt(asDict(doc.context.lookup(layer)), 'Name') ?? '');

/** Takes them out with all that belongs to them. The others stay layers. */
export async function removeHiddenLayers(doc: PDFDocument, losses: Losses): Promise<number> {
  const hidden = hiddenLayerRefs(doc);
  await loseLayers(doc, hidden, losses);
  return hidden.length;
}
