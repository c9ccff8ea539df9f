import type { Spine } from './signatures';

export interface FaceCell {
  /** Counted from 0. */
  page: number;
  upsideDown: boolean;
  /** Of a booklet. */
  spine?: Spine;
}

/** One side of a sheet, row by row from the top; null for a cell that stays blank. */
export type Cells = readonly (FaceCell | null)[];

export interface SheetSides {
  front: Cells;
  back?: Cells;
  /** Of a booklet: where the sheet lies among those that are folded together, from the outer one. */
  nesting?: { index: number; count: number };
}

export const rowsOf = (cells: Cells, columns: number) =>
  Array.from({ length: cells.length / columns }, (_, row) => cells.slice(row * columns, (row + 1) * columns));

/** So that each page lies behind its front when the sheet is turned over from left to right. */
export const mirrored = (cells: Cells, columns: number) => rowsOf(cells, columns).flatMap(row => row.toReversed());
