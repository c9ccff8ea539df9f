import type { ImpositionOptions } from '../printLayout';
import { SIGNATURES, type Spine, signatureScheme } from './signatures';

export interface FaceCell {
  /** Counted from 0. */
  page: number;
  upsideDown: boolean;
  /** Of a booklet. */
  spine?: Spine;
}

/** Row by row from the top; null for a cell that stays blank. */
type Cells = readonly (FaceCell | null)[];

/** What is printed on one side of a sheet. */
export interface SheetFace {
  /** Counted from 0. */
  sheet: number;
  side: 'front' | 'back';
  cells: Cells;
  /** Of a booklet: where its sheet lies among those that are folded together, from the outer one. */
  nesting?: { index: number; count: number };
}

type Sides = readonly [front: Cells, back?: Cells];

/** Which page goes where, in the order in which the faces are printed. */
export function facesOf(options: ImpositionOptions, pageCount: number, columns: number, rows: number): SheetFace[] {
  const sheets =
    options.kind === 'booklet' ? bookletSheets(options, pageCount) : flatSheets(options, pageCount, columns, rows);
  const faces = sheets.flatMap(({ sides: [front, back], nesting }, sheet): SheetFace[] => [
    { sheet, side: 'front', cells: front, nesting },
    ...(back ? [{ sheet, side: 'back' as const, cells: back, nesting }] : []),
  ]);
  return inOrder(faces, options.faceOrder);
}

interface SheetSides {
  sides: Sides;
  nesting?: SheetFace['nesting'];
}

function flatSheets(
  { kind, duplex = false, repeatMode = 'simple' }: ImpositionOptions,
  pageCount: number,
  columns: number,
  rows: number,
): SheetSides[] {
  const perFace = columns * rows;
  const cellOf = (page: number, upsideDown = false): FaceCell | null =>
    page < pageCount ? { page, upsideDown } : null;
  const face = (pageIn: (cell: number) => number) => Array.from({ length: perFace }, (_, cell) => cellOf(pageIn(cell)));
  const sheets = (pagesEach: number, sidesOf: (sheet: number) => Sides) =>
    Array.from({ length: Math.max(Math.ceil(pageCount / pagesEach), 1) }, (_, sheet) => ({ sides: sidesOf(sheet) }));
  const onBothSides = (front: Cells, back: Cells): Sides => (duplex ? [front, mirrored(back, columns)] : [front]);
  const sidesPrinted = duplex ? 2 : 1;

  if (kind === 'repeat') {
    const filled = (cell: FaceCell | null): Cells => Array<FaceCell | null>(perFace).fill(cell);
    if (repeatMode === 'simple') return sheets(1, sheet => [filled(cellOf(sheet))]);
    const tumbles = repeatMode === 'duplexTumble' || repeatMode === 'tumble';
    // What has but one column or row can't be shared: it has its own page on each side.
    const half = repeatMode === 'turn' ? Math.floor(columns / 2) : repeatMode === 'tumble' ? Math.floor(rows / 2) : 0;
    return sheets(2, sheet => {
      const [front, back] = [cellOf(sheet * 2), cellOf(sheet * 2 + 1, tumbles)];
      if (!half) return [filled(front), filled(back)];
      const shared = filled(back).map((cell, index) => {
        const line = repeatMode === 'turn' ? index % columns : Math.floor(index / columns);
        return line < half ? front : cell;
      });
      return [shared, shared];
    });
  }
  if (kind === 'cutStack') {
    // Once the sheets are cut, the piles lie on each other in the order of the cells.
    const count = Math.max(Math.ceil(pageCount / (sidesPrinted * perFace)), 1);
    const side = (sheet: number, back: number) => face(cell => (cell * count + sheet) * sidesPrinted + back);
    return sheets(sidesPrinted * perFace, sheet => onBothSides(side(sheet, 0), side(sheet, 1)));
  }
  return sheets(sidesPrinted * perFace, sheet => {
    const first = sheet * sidesPrinted * perFace;
    return onBothSides(
      face(cell => first + cell),
      face(cell => first + perFace + cell),
    );
  });
}

function bookletSheets(options: ImpositionOptions, pageCount: number): SheetSides[] {
  const { poses = 2, binding = poses === 2 ? 'saddle' : 'perfect', bookletPrint } = options;
  const { columns } = SIGNATURES[poses];
  const scheme = signatureScheme(poses);
  const perSheet = scheme.length;
  const { sheetsPerSignature = poses === 2 ? 4 : 1 } = options;
  const perSignature =
    binding === 'saddle' ? Math.max(pageCount, 1) : Math.max(Math.round(sheetsPerSignature) || 1, 1) * perSheet;

  const sheets: SheetSides[] = [];
  for (let first = 0; first < Math.max(pageCount, 1); first += perSignature) {
    const count = Math.ceil(Math.min(perSignature, Math.max(pageCount - first, 1)) / perSheet);
    for (let index = 0; index < count; index++) {
      const sides = { front: Array<FaceCell | null>(poses).fill(null), back: Array<FaceCell | null>(poses).fill(null) };
      for (const [slot, { side, row, column, upsideDown, spine }] of scheme.entries()) {
        // The first half of the pages goes inwards from sheet to sheet, the other half comes out again.
        const page = first + slot + (slot < poses ? index * poses : (2 * count - index - 2) * poses);
        if (page < pageCount) sides[side][row * columns + column] = { page, upsideDown, spine };
      }
      sheets.push({ sides: printedAs(bookletPrint, sides.front, sides.back, columns), nesting: { index, count } });
    }
  }
  return sheets;
}

function printedAs(mode: ImpositionOptions['bookletPrint'], front: Cells, back: Cells, columns: number): Sides {
  if (!mode) return [front, back];
  if (mode === 'duplexTumble') return [front, turned(back)];
  const shared =
    mode === 'tumble'
      ? [...front, ...turned(back)]
      : rowsOf(front, columns).flatMap((row, index) => [...row, ...(rowsOf(back, columns)[index] ?? [])]);
  return [shared, shared];
}

const rowsOf = (cells: Cells, columns: number) =>
  Array.from({ length: cells.length / columns }, (_, row) => cells.slice(row * columns, (row + 1) * columns));

/** So that each page lies behind its front when the sheet is turned over from left to right. */
const mirrored = (cells: Cells, columns: number) => rowsOf(cells, columns).flatMap(row => row.toReversed());

/** The whole face by a half turn. */
const turned = (cells: Cells) =>
  cells.toReversed().map(
    cell =>
      cell && {
        ...cell,
        upsideDown: !cell.upsideDown,
        spine: cell.spine === 1 ? (-1 as const) : (1 as const),
      },
  );

function inOrder(faces: SheetFace[], order: ImpositionOptions['faceOrder'] = 'interleaved'): SheetFace[] {
  if (order === 'interleaved') return faces;
  const backs = faces.filter(({ side }) => side === 'back');
  return [...faces.filter(({ side }) => side === 'front'), ...(order === 'frontsFirst' ? backs : backs.reverse())];
}
