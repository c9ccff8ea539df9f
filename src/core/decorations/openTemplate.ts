import { PageDrawings } from '../content/pageDrawings';
import { groupsAt, layerKey, layerProperties, shownBy, usageState } from '../document/readLayers';
import { flattenLayers } from '../layers/flattenLayers';
import { showLayers } from '../layers/writeSourceLayers';
import { dictAt } from '../pdf/objects';
import { isLostPage, openPdf } from '../pdf/openPdf';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../pdf/pdflib';
import { hasOwnLayer, makeLayerContent } from '../redaction/ownLayer';
import { untagDrawing } from '../structure/untagDrawing';

/**
 * A PDF whose pages are drawn into `out`, each once. Without `keepsLayers`, what its layers hide is left out, and what
 * they show is content like any other: a document lists the layers that it has, or readers hide them.
 */
export async function openTemplate(bytes: Uint8Array, out: PDFDocument, keepsLayers: boolean) {
  const source = await openPdf(bytes);
  const pages = source.getPages();
  for (const page of pages) if (hasOwnLayer(page)) makeLayerContent(page);
  const listed = groupsAt(layerProperties(source), 'OCGs');
  // As it was chosen: on the screen. The document has no use for what is only meant for another one's paper.
  const onPaper = listed.filter(layer => usageState(source.context.lookup(layer) as PDFDict, 'view') === 'OFF');
  showLayers(source, new Map(onPaper.map(layer => [layerKey(layer), false])));
  if (!keepsLayers) await flattenLayers(source, listed, new Map());
  const isShown = shownBy(dictAt(layerProperties(source), 'D'));
  const drawings = new PageDrawings(source, out);
  const drawn = new Map<number, ReturnType<PageDrawings['drawUpright']>>();
  /** Pages may share what they draw. */
  const untagged = new Set<PDFRef>();

  async function draw(page: PDFPage) {
    const upright = await drawings.drawUpright(page);
    await untagDrawing(out.context, upright.drawing, untagged);
    return upright;
  }

  return {
    pageCount: pages.length,
    async page(index: number) {
      const page = pages[index];
      if (!page || isLostPage(page)) throw new Error(`page ${index + 1} is damaged`);
      const drawing = drawn.get(index) ?? draw(page);
      drawn.set(index, drawing);
      return drawing;
    },
    /** The layers that the drawings have brought, and whether they are shown. */
    layers: () =>
      new Map(
        listed.flatMap(layer => {
          const copy = keepsLayers && drawings.copyOf(layer);
          return copy ? [[copy, isShown(layer)] as const] : [];
        }),
      ),
  };
}
