import type { ImpositionOptions } from '../printLayout';
import { turningOf } from './backs';
import { bookletSheets } from './bookletSheets';
import { type Cells, type FaceCell, mirrored, type SheetSides } from './cells';

/** What is printed on one side of a sheet. */
export interface SheetFace extends Pick<SheetSides, 'nesting'> {
  /** Counted from 0. */
  sheet: number;
  side: 'front' | 'back';
  cells: Cells;
}

/** Which page goes where, in the order in which the faces are printed. */
export function facesOf(options: ImpositionOptions, pageCount: number, columns: number, rows: number): SheetFace[] {
  const faces = sheetsOf(options, pageCount, columns, rows).flatMap(({ front, back, nesting }, sheet): SheetFace[] => [
    { sheet, side: 'front', cells: front, nesting },
    ...(back ? [{ sheet, side: 'back' as const, cells: back, nesting }] : []),
  ]);
  const { faceOrder = 'interleaved' } = options;
  if (faceOrder === 'interleaved') return faces;
  const backs = faces.filter(({ side }) => side === 'back');
  return [...faces.filter(({ side }) => side === 'front'), ...(faceOrder === 'frontsFirst' ? backs : backs.reverse())];
}

function sheetsOf(options: ImpositionOptions, pageCount: number, columns: number, rows: number): SheetSides[] {
  if (options.kind === 'booklet') return bookletSheets(options, pageCount);
  if (options.kind === 'repeat') return repeatedSheets(options, pageCount, columns, rows);

  const perFace = columns * rows;
  const sides = options.duplex ? 2 : 1;
  const count = Math.max(Math.ceil(pageCount / (sides * perFace)), 1);
  const pageIn =
    options.kind === 'cutStack'
      ? // Once the sheets are cut, the piles lie on each other in the order of the cells.
        (sheet: number, side: number, cell: number) => (cell * count + sheet) * sides + side
      : (sheet: number, side: number, cell: number) => (sheet * sides + side) * perFace + cell;
  const face = (sheet: number, side: number) =>
    Array.from({ length: perFace }, (_, cell) => cellOf(pageIn(sheet, side, cell), pageCount));
  return Array.from({ length: count }, (_, sheet) => ({
    front: face(sheet, 0),
    back: options.duplex ? mirrored(face(sheet, 1), columns) : undefined,
  }));
}

const cellOf = (page: number, pageCount: number, upsideDown = false): FaceCell | null =>
  page < pageCount ? { page, upsideDown } : null;

/** The same page in all cells or, where front and back share a face, in half of them. */
function repeatedSheets(options: ImpositionOptions, pageCount: number, columns: number, rows: number): SheetSides[] {
  const { repeatMode = 'simple' } = options;
  const pagesEach = repeatMode === 'simple' ? 1 : 2;
  const tumbles = turningOf(options) === 'headlong';
  // A single column or row can't be shared: it has a page on each side.
  const half = repeatMode === 'turn' ? Math.floor(columns / 2) : repeatMode === 'tumble' ? Math.floor(rows / 2) : 0;
  const isFront = (cell: number) => (repeatMode === 'turn' ? cell % columns : Math.floor(cell / columns)) < half;

  return Array.from({ length: Math.max(Math.ceil(pageCount / pagesEach), 1) }, (_, sheet): SheetSides => {
    const front = cellOf(sheet * pagesEach, pageCount);
    const back = cellOf(sheet * pagesEach + 1, pageCount, tumbles);
    const filled = (choose: (cell: number) => FaceCell | null) =>
      Array.from({ length: columns * rows }, (__, cell) => choose(cell));
    if (repeatMode === 'simple') return { front: filled(() => front) };
    if (half === 0) return { front: filled(() => front), back: filled(() => back) };
    const shared = filled(cell => (isFront(cell) ? front : back));
    return { front: shared, back: shared };
  });
}
