import { applyMatrix, type Matrix } from '../../geometry/geometry';
import { forEachDirect } from '../../pdf/cleanup';
import { asName, asNumber } from '../../pdf/objects';
import { PDFArray, type PDFDocument, PDFName, PDFNumber, type PDFRef } from '../../pdf/pdflib';

/** Links and bookmarks go on leading to the same place of pages whose content has moved. */
export function moveViews({ context }: PDFDocument, pages: ReadonlyMap<PDFRef, Matrix>) {
  if (pages.size === 0) return;
  // Bookmarks may have one destination in common.
  const moved = new Set<PDFArray>();
  for (const [, object] of context.enumerateIndirectObjects()) {
    forEachDirect(object, (value, container) => {
      if (!(container instanceof PDFArray) || value !== container.get(0) || moved.has(container)) return;
      const matrix = pages.get(value as PDFRef);
      if (!matrix || !asName(container.get(1))) return;
      moved.add(container);
      moveView(container, matrix);
    });
  }
}

function moveView(dest: PDFArray, matrix: Matrix) {
  const view = asName(dest.get(1));
  const [first, second] = [asNumber(dest.get(2)), asNumber(dest.get(3))];
  const isTurned = matrix[1] !== 0;
  if (view === 'XYZ') {
    if (first === undefined && second === undefined) return;
    const [left, top] = applyMatrix(matrix, [first ?? 0, second ?? 0]);
    if (first !== undefined || isTurned) dest.set(2, PDFNumber.of(left));
    if (second !== undefined || isTurned) dest.set(3, PDFNumber.of(top));
  } else if ((view === 'FitH' || view === 'FitBH') && !isTurned && first !== undefined) {
    dest.set(2, PDFNumber.of(applyMatrix(matrix, [0, first])[1]));
  } else if (view !== 'Fit') {
    while (dest.size() > 2) dest.remove(dest.size() - 1);
    dest.set(1, PDFName.of('Fit'));
  }
}
