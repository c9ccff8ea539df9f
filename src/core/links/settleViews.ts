import { intersect, type Rect } from '../geometry/geometry';
import { forEachDirect } from '../pdf/cleanup';
import { asName, asNumber } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import { PDFArray, type PDFDocument, PDFName, PDFNumber, type PDFPage, type PDFRef } from '../pdf/pdflib';

/** What the numbers of a view stand for. */
const EDGES: Readonly<Record<string, readonly ('left' | 'top')[]>> = {
  XYZ: ['left', 'top'],
  FitH: ['top'],
  FitBH: ['top'],
  FitV: ['left'],
  FitBV: ['left'],
};

/**
 * A place on a page may lie outside the one that replaces it, and readers would show a neighbour: the destinations on
 * these pages lead to their upper left corner then.
 */
export function settleViews({ context }: PDFDocument, pages: readonly PDFPage[]) {
  if (pages.length === 0) return;
  const boxes = new Map<unknown, Rect>(pages.map((page): [PDFRef, Rect] => [page.ref, visibleBox(page)]));
  for (const [, object] of context.enumerateIndirectObjects()) {
    forEachDirect(object, (value, container) => {
      const box = container instanceof PDFArray && value === container.get(0) && boxes.get(value);
      if (box) settle(container, box);
    });
  }
}

function settle(dest: PDFArray, box: Rect) {
  const [left, bottom, right, top] = box;
  const view = asName(dest.get(1)) ?? '';
  const numbers = dest.asArray().slice(2).map(asNumber);
  for (const [index, edge] of (EDGES[view] ?? []).entries()) {
    const number = numbers[index];
    const [least, most, corner] = edge === 'left' ? [left, right, left] : [bottom, top, top];
    if (number !== undefined && (number < least || number > most)) dest.set(index + 2, PDFNumber.of(corner));
  }
  if (view !== 'FitR') return;
  const [x1 = left, y1 = bottom, x2 = right, y2 = top] = numbers;
  if (intersect([x1, y1, x2, y2], box)) return;
  while (dest.size() > 2) dest.remove(dest.size() - 1);
  dest.set(1, PDFName.of('Fit'));
}
