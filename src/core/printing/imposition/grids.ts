import type { ImpositionOptions } from '../printLayout';
import { SIGNATURES } from './signatures';

export interface Grid {
  columns: number;
  rows: number;
  /** How the sheet lies when the user leaves it to us; without it, as the pages fit better. */
  landscape?: boolean;
}

const GRIDS = new Map<number, Grid>([
  [2, { columns: 2, rows: 1, landscape: true }],
  [4, { columns: 2, rows: 2, landscape: false }],
  [6, { columns: 3, rows: 2, landscape: true }],
  [9, { columns: 3, rows: 3, landscape: false }],
  [16, { columns: 4, rows: 4, landscape: false }],
]);

/** For several pages on a sheet, in the order in which they are read. */
export const gridOf = (perSheet: number): Grid => GRIDS.get(perSheet) ?? { columns: 1, rows: 1, landscape: false };

/** More than any sheet can use; it keeps a senseless number from filling the memory. */
const MOST_LINES = 50;

const lines = (count = 2) => Math.min(Math.max(Math.round(count) || 1, 1), MOST_LINES);

/** The cells on each side of a sheet. */
export function gridFor({ kind, perSheet = 2, columns, rows, poses = 2, bookletPrint }: ImpositionOptions): Grid {
  if (kind === 'booklet') {
    const signature = SIGNATURES[poses];
    return {
      columns: signature.columns * (bookletPrint === 'turn' ? 2 : 1),
      rows: signature.rows * (bookletPrint === 'tumble' ? 2 : 1),
    };
  }
  if (kind === 'nup' && columns === undefined && rows === undefined) return gridOf(perSheet);
  return { columns: lines(columns), rows: lines(rows) };
}
