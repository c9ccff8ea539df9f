// What is drawn on a form to be filled in: lines, boxes, frames, tables, rows of cells for a letter each.
import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';
import { type FormCell, formCells, heightOf, widthOf } from './formCells';
import { writingLines } from './writingLines';

export interface FormShape {
  kind: 'line' | 'checkbox' | 'radio' | 'box' | 'comb';
  /** What is to be filled in of it, less its printed label. */
  box: PixelBox;
  /** Of a comb. */
  cells?: number;
  /** Where its label is printed, if it is known. */
  label?: PixelBox;
  isDotted?: true;
}

const isWithin = (inner: PixelBox, outer: PixelBox) =>
  inner.x0 >= outer.x0 && inner.x1 <= outer.x1 && inner.y0 >= outer.y0 && inner.y1 <= outer.y1;

/** From the top, then from the left. */
export function detectShapes(image: GrayImage, dpi = 100): FormShape[] {
  const pixels = (millimetres: number) => (millimetres / 25.4) * dpi;
  /** Between neighbours in a table lies no more than its line. */
  const line = pixels(1.5);
  const all = formCells(image, pixels(1.7), { width: pixels(8), height: pixels(2.8) });

  const isSmall = ({ box }: FormCell) => widthOf(box) <= pixels(8) && heightOf(box) <= pixels(8);
  const isSquare = (cell: FormCell) =>
    isSmall(cell) && Math.abs(widthOf(cell.box) - heightOf(cell.box)) <= Math.max(2, pixels(1.2));
  const cells = all.filter(cell => cell.isRound ? isSquare(cell) : heightOf(cell.box) <= pixels(120));

  const combs = findCombs(cells.filter(cell => !cell.isRound && !cell.print && widthOf(cell.box) <= pixels(8)), pixels(1));
  const inCombs = new Set(combs.flat());
  const squares = cells.filter(cell => isSquare(cell) && !cell.print && !inCombs.has(cell));
  const shapes: FormShape[] = [
    ...combs.map((row): FormShape => {
      const [first, last] = [row[0] as FormCell, row.at(-1) as FormCell];
      return { kind: 'comb', box: { ...first.box, x1: last.box.x1 }, cells: row.length };
    }),
    ...squares.map(({ box: { x0, x1, y0, y1 }, isRound }): FormShape => {
      return { kind: isRound ? 'radio' : 'checkbox', box: { x0: x0 - 1, x1: x1 + 1, y0: y0 - 1, y1: y1 + 1 } };
    }),
  ];

  const known = new Set([...inCombs, ...squares]);
  const frames = cells.filter(cell => !known.has(cell) && !cell.isRound && heightOf(cell.box) >= pixels(3) && widthOf(cell.box) >= pixels(2.5));
  const isHead = ({ box }: FormCell) =>
    frames.some(({ box: other, print }) => !print && (isBelow(other, box, line) || isBeside(other, box, line)));
  for (const cell of frames) {
    const { box, print } = cell;
    if (!print) shapes.push({ kind: 'box', box });
    else if (!squares.some(square => isWithin(square.box, box)) && !isHead(cell)) {
      const { free } = cell;
      if (free && areaOf(free) > 0.35 * areaOf(box)) shapes.push({ kind: 'box', box: free, label: print });
    }
  }

  for (const { cells: count, ...box } of writingLines(image, dpi)) {
    const hanging = all.filter(({ box: { x0, x1, y0 } }) => y0 > box.y1 && y0 - box.y1 <= line && x0 >= box.x0 - line && x1 <= box.x1 + line);
    const isTop = hanging.reduce((sum, cell) => sum + widthOf(cell.box), 0) > 0.6 * widthOf(box);
    if (!isTop) shapes.push(count ? { kind: 'comb', box, cells: count } : { kind: 'line', box });
  }
  return shapes;
}

const isBelow = (lower: PixelBox, upper: PixelBox, gap: number) =>
  lower.y0 > upper.y1 && lower.y0 - upper.y1 < gap &&
  Math.min(upper.x1, lower.x1) - Math.max(upper.x0, lower.x0) > 0.8 * widthOf(lower);

const isBeside = (right: PixelBox, left: PixelBox, gap: number) =>
  right.x0 > left.x1 && right.x0 - left.x1 < gap && Math.abs(right.y0 - left.y0) < gap && Math.abs(right.y1 - left.y1) < gap;

const areaOf = (box: PixelBox) => widthOf(box) * heightOf(box);

/** Three or more of one size in a row. */
function findCombs(cells: readonly FormCell[], gap: number): FormCell[][] {
  const taken = new Set<FormCell>();
  return cells.toSorted((a, b) => a.box.x0 - b.box.x0).flatMap(first => {
    const row: FormCell[] = [];
    for (let next: FormCell | undefined = first; next && !taken.has(next); ) {
      row.push(next);
      taken.add(next);
      const { box } = next;
      next = cells.find(({ box: other }) =>
        other.x0 > box.x1 && other.x0 - box.x1 <= gap &&
        Math.abs(other.y0 - box.y0) <= 1 && Math.abs(other.y1 - box.y1) <= 1 && Math.abs(widthOf(other) - widthOf(box)) <= 2);
    }
    if (row.length >= 3) return [row];
    return [];
  });
}
