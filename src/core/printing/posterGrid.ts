import { t } from '../i18n';
import type { PosterOptions } from './printLayout';
import { MARGIN, mm, sheetSize } from './sheetFormats';

export interface PosterGrid {
  columns: number;
  rows: number;
  landscape: boolean;
}

/** How far the next sheet's picture lies from this one's: they share the overlap. */
export const stepOf = (side: number, overlap: number) => side - 2 * MARGIN - mm(overlap);

/** The fewest sheets for an enlarged page, upright ones if that makes no difference. */
export function posterGrid(width: number, height: number, options: PosterOptions): PosterGrid {
  const { scale, overlap } = options;
  const [short, long] = sheetSize(options.sheet, options.customSize);
  if (!(stepOf(short, overlap) > 0)) throw new Error(t('Marges ou gouttières trop grandes pour cette feuille.'));
  const count = (length: number, side: number) =>
    Math.max(1, Math.ceil(((length * scale) / 100 - mm(overlap)) / stepOf(side, overlap) - 1e-6));
  const upright = { columns: count(width, short), rows: count(height, long), landscape: false };
  const wide = { columns: count(width, long), rows: count(height, short), landscape: true };
  return upright.columns * upright.rows <= wide.columns * wide.rows ? upright : wide;
}
