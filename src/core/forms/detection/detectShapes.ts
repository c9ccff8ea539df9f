// What is drawn on a form to be filled in: lines, boxes, tables, rows of cells for a letter each.
import { groupBy } from '../../../shared/groupBy';
import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';
import { type FormCell, formCells, pixelHeight, pixelWidth } from './formCells';
import { writingLines } from './writingLines';

export interface FormShape {
  kind: 'line' | 'checkbox' | 'radio' | 'box' | 'comb';
  /** What is to be filled in of it, less its printed label. */
  box: PixelBox;
  /** Of a comb. */
  cells?: number;
  /** Where its label is printed, if it is known: in a table, the heads of its row and its column. */
  labels?: readonly PixelBox[] | undefined;
  /** Its label is printed in it. */
  isLabelled?: boolean;
  /** Of a small one: nothing is printed close beside it, as in a word. */
  isAlone?: boolean;
}

/** In millimetres. */
const SIZES = {
  leastBox: 1.7,
  mostBox: 8,
  highestFrame: 120,
  leastFrame: { width: 2.5, height: 3 },
  /** What a label must leave. */
  toWrite: { width: 8, height: 2.8 },
  /** Between neighbours in a table lies no more than their line. */
  line: 1.5,
  betweenLetters: 1.1,
};
/** Of a cell with a label. */
const LEAST_FREE = 0.35;

/** Finer pictures take longer, and show no more of a form. */
export const DETECTION_DPI = 100;

/** From the top, then from the left. */
export function detectShapes(image: GrayImage, dpi = DETECTION_DPI): FormShape[] {
  const pixels = (millimetres: number) => (millimetres / 25.4) * dpi;
  const line = pixels(SIZES.line);
  const { toWrite, leastFrame } = SIZES;
  const all = formCells(image, pixels(SIZES.leastBox), {
    width: pixels(toWrite.width),
    height: pixels(toWrite.height),
  });

  const isSquare = ({ box }: FormCell) =>
    Math.max(pixelWidth(box), pixelHeight(box)) <= pixels(SIZES.mostBox) &&
    Math.abs(pixelWidth(box) - pixelHeight(box)) <= Math.max(2, pixels(1.2));
  const empty = all.filter(({ print }) => !print);
  const letters = empty.filter(({ isRound, box }) => !isRound && pixelWidth(box) <= pixels(SIZES.mostBox));
  const combs = findCombs(letters, pixels(SIZES.betweenLetters));
  const inCombs = new Set(combs.flat());
  const squares = empty.filter(cell => isSquare(cell) && !inCombs.has(cell));
  const small = new Set([...inCombs, ...squares]);
  const frames = all.filter(
    cell =>
      !small.has(cell) &&
      !cell.isRound &&
      pixelWidth(cell.box) >= pixels(leastFrame.width) &&
      pixelHeight(cell.box) >= pixels(leastFrame.height) &&
      pixelHeight(cell.box) <= pixels(SIZES.highestFrame),
  );

  const { toFill, heads } = framesToFill(frames, squares, line);
  const shapes = [
    ...combs.map(combOf),
    ...squares.map(cell => ({ ...squareOf(cell, image), labels: heads.get(cell) })),
    ...toFill,
  ];
  const lines = writingLines(image, dpi).flatMap(({ cells, ...box }): FormShape[] => {
    if (
      isTopOfCells(box, all, line) ||
      isFootOfCells(box, frames, line) ||
      shapes.some(shape => overlap(shape.box, box))
    )
      return [];
    return [cells ? { kind: 'comb', box, cells } : { kind: 'line', box }];
  });
  return inReadingOrder([...shapes, ...lines], line);
}

const overlap = (a: PixelBox, b: PixelBox) => a.x0 <= b.x1 && b.x0 <= a.x1 && a.y0 <= b.y1 && b.y0 <= a.y1;
const isWithin = (inner: PixelBox, outer: PixelBox) =>
  inner.x0 >= outer.x0 && inner.x1 <= outer.x1 && inner.y0 >= outer.y0 && inner.y1 <= outer.y1;

const combOf = (row: readonly FormCell[]): FormShape => {
  const [first, last] = [row[0] as FormCell, row.at(-1) as FormCell];
  return { kind: 'comb', box: { ...first.box, x1: last.box.x1 }, cells: row.length };
};

/** In pixels: the outline of a small box, and how close the letters of a word stand. */
const [OUTLINE, LETTER_GAP] = [3, 2];

/** With its outline. */
function squareOf({ box: { x0, x1, y0, y1 }, isRound }: FormCell, { width, data }: GrayImage): FormShape {
  const isPaper = (x: number) => {
    for (let y = y0; y <= y1; y++) if ((data[y * width + x] ?? 255) < 128) return false;
    return true;
  };
  const isAlone = [x0 - OUTLINE - LETTER_GAP, x0 - OUTLINE - 1, x1 + OUTLINE + 1, x1 + OUTLINE + LETTER_GAP].every(
    isPaper,
  );
  return {
    kind: isRound ? 'radio' : 'checkbox',
    box: { x0: x0 - 1, x1: x1 + 1, y0: y0 - 1, y1: y1 + 1 },
    isAlone,
  };
}

/** Three or more of one size in a row. */
function findCombs(cells: readonly FormCell[], gap: number): FormCell[][] {
  const byTop = groupBy(cells, ({ box }) => box.y0);
  const taken = new Set<FormCell>();
  const nextTo = ({ box }: FormCell) =>
    [0, -1, 1]
      .flatMap(away => byTop.get(box.y0 + away) ?? [])
      .find(
        ({ box: other }) =>
          other.x0 > box.x1 &&
          other.x0 - box.x1 <= gap &&
          Math.abs(other.y1 - box.y1) <= 1 &&
          Math.abs(pixelWidth(other) - pixelWidth(box)) <= 2,
      );
  return cells
    .toSorted((a, b) => a.box.x0 - b.box.x0)
    .flatMap(first => {
      const row: FormCell[] = [];
      for (let cell: FormCell | undefined = first; cell && !taken.has(cell); cell = nextTo(cell)) {
        row.push(cell);
        taken.add(cell);
      }
      return row.length >= 3 ? [row] : [];
    });
}

/** Of a table, too. A labelled cell beside or above an empty one is its head; any other has room for an answer. */
function framesToFill(frames: readonly FormCell[], squares: readonly FormCell[], line: number) {
  const isBelow = (lower: PixelBox, upper: PixelBox) =>
    lower.y0 > upper.y1 &&
    lower.y0 - upper.y1 < line &&
    Math.min(upper.x1, lower.x1) - Math.max(upper.x0, lower.x0) > 0.8 * pixelWidth(lower);
  const isBeside = (right: PixelBox, left: PixelBox) =>
    right.x0 > left.x1 &&
    right.x0 - left.x1 < line &&
    Math.abs(right.y0 - left.y0) < line &&
    Math.abs(right.y1 - left.y1) < line;

  /** The box to tick that is all there is in a cell. */
  const boxIn = ({ print }: FormCell) =>
    print &&
    squares.find(({ box: { x0, x1, y0, y1 } }) =>
      isWithin(print, { x0: x0 - OUTLINE, x1: x1 + OUTLINE, y0: y0 - OUTLINE, y1: y1 + OUTLINE }),
    );
  const isWorded = (cell: FormCell) => !!cell.print && !boxIn(cell);

  const heads = new Set<FormCell>();
  const labels = new Map<FormCell, readonly PixelBox[]>();
  const corners = new Set<FormCell>();
  /** Of boxes to tick that have a row and a column. */
  const headsOfBoxes = new Map<FormCell, readonly PixelBox[]>();
  for (const cell of frames) {
    const { box, print } = cell;
    if (print && isWorded(cell)) {
      labels.set(cell, [print]);
      continue;
    }
    const left = frames.find(other => isBeside(box, other.box));
    const right = frames.find(other => isBeside(other.box, box));
    const above = frames.find(other => isBelow(box, other.box));
    const isWordedLeft = left && isWorded(left);
    if (isWordedLeft) heads.add(left);
    if (above && (!print || Math.abs(pixelWidth(above.box) - pixelWidth(box)) < line)) heads.add(above);
    if (!left && !above && right?.print && frames.some(other => other.print && isBelow(other.box, box)))
      corners.add(cell);

    const headOf = (first: FormCell | undefined, next: (lower: PixelBox, upper: PixelBox) => boolean) => {
      let head = first;
      while (head && !isWorded(head)) {
        const { box: own } = head;
        head = frames.find(other => next(own, other.box));
      }
      return head;
    };
    const [ofColumn, ofRow] = [headOf(above, isBelow), headOf(left, isBeside)];
    // Several cells of a row are told apart by their columns.
    const isOneOfSeveral = isWordedLeft ? right && !isWorded(right) : true;
    const isOwnColumn = ofColumn && Math.abs(pixelWidth(ofColumn.box) - pixelWidth(box)) < line;
    const named = !isOneOfSeveral || !isOwnColumn ? [ofRow ?? ofColumn] : [ofRow, ofColumn];
    const printed = named.flatMap(head => head?.print ?? []);
    labels.set(cell, printed.length || !above ? printed : (labels.get(above) ?? []));
    const tick = boxIn(cell);
    if (tick && printed.length > 1) headsOfBoxes.set(tick, printed);
  }
  /** Between the heads of the columns and those of the rows. */
  const isCorner = ({ box }: FormCell) =>
    [...heads].some(head => isBeside(head.box, box)) && [...heads].some(head => isBelow(head.box, box));
  const toFill = frames.flatMap((cell): FormShape[] => {
    const { box, print } = cell;
    const shape = { kind: 'box' as const, labels: labels.get(cell) };
    if (!print) return corners.has(cell) ? [] : [{ ...shape, box }];
    const isTaken = heads.has(cell) || isCorner(cell) || squares.some(square => isWithin(square.box, box));
    const free = isTaken ? undefined : cell.freePart();
    if (!free || areaOf(free) < LEAST_FREE * areaOf(box)) return [];
    // The last line of a paragraph leaves some room, too.
    const isText = free.x0 > box.x0 + line && pixelWidth(print) > 0.9 * pixelWidth(box);
    return isText ? [] : [{ ...shape, box: free, isLabelled: true }];
  });
  return { toFill, heads: headsOfBoxes };
}

const areaOf = (box: PixelBox) => pixelWidth(box) * pixelHeight(box);

function isTopOfCells(place: PixelBox, cells: readonly FormCell[], line: number) {
  const hanging = cells.filter(
    ({ box: { x0, x1, y0 } }) =>
      y0 > place.y1 && y0 - place.y1 <= line && x0 >= place.x0 - line && x1 <= place.x1 + line,
  );
  return hanging.reduce((sum, { box }) => sum + pixelWidth(box), 0) > 0.6 * pixelWidth(place);
}

/** The cells themselves tell whether one writes there. */
function isFootOfCells(place: PixelBox, cells: readonly FormCell[], line: number) {
  const standing = cells.filter(({ box: { y0, y1 } }) => Math.abs(y1 - place.y1) <= line && y0 <= place.y0 + line);
  const covered = standing.reduce(
    (sum, { box: { x0, x1 } }) => sum + Math.max(0, Math.min(x1, place.x1) - Math.max(x0, place.x0) + 1),
    0,
  );
  return covered > 0.9 * pixelWidth(place);
}

/** Names follow from it, so a pixel more or less must not change it. */
function inReadingOrder(shapes: readonly FormShape[], tolerance: number): FormShape[] {
  const rows: FormShape[][] = [];
  for (const shape of shapes.toSorted((a, b) => a.box.y0 - b.box.y0 || a.box.x0 - b.box.x0)) {
    const row = rows.at(-1);
    if (row && shape.box.y0 - (row[0] as FormShape).box.y0 <= tolerance) row.push(shape);
    else rows.push([shape]);
  }
  return rows.flatMap(row => row.sort((a, b) => a.box.x0 - b.box.x0));
}
