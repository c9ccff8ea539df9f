// The engine draws all of a page, whatever its file hides, but reads no text there. So who reads the text of a page that
// shows more than its file does gets it from a copy of the file that hides nothing.
import { intersect, isInRect, type Matrix, type Rect } from '../../../core/geometry/geometry';
import { createPauses } from '../drawing/inTurn';
import type { PageView } from '../editing/pageView';
import { onDocumentEnded, startPdf } from '../opening/engine';
import { type DocumentSource, editableDoc } from '../opening/source';

const copies = new Map<DocumentSource, ReturnType<typeof makeCopy>>();

async function makeCopy(source: DocumentSource) {
  const [{ withoutCrops }, doc] = await Promise.all([import('../../../core/pdf/pageAlone'), editableDoc(source)]);
  return startPdf(await withoutCrops(doc, createPauses()));
}

/** The view from which the text of a page is read. */
export async function viewOfText(view: PageView, source: DocumentSource): Promise<PageView> {
  const { pdf, pageIndex, box } = view;
  const inFile = source.sizes[pageIndex]?.view;
  const isOfFile = pdf === source.pdf;
  if (!isOfFile || !box || !inFile || String(intersect(box, inFile)) === String(box)) return view;
  const copy = copies.get(source) ?? makeCopy(source);
  copies.set(source, copy);
  return { ...view, pdf: (await copy).pdf, objects: undefined };
}

/** Of the text of a page. `box` is what a view says of it. */
export const isSeenIn = (box: Rect | undefined) => (item: object) => {
  if (!box || !('transform' in item)) return true;
  const [, , , , x, y] = item.transform as Matrix;
  return isInRect([x, y], box);
};

onDocumentEnded(pdf => {
  for (const [source, copy] of copies) {
    if (source.pdf !== pdf) continue;
    copies.delete(source);
    copy.then(
      ({ destroy }) => destroy(),
      () => {},
    );
  }
});
