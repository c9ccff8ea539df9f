import { t } from '../i18n';
import type { PosterOptions } from './printLayout';
import { MARGIN, mm, orientedSheet } from './sheetFormats';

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
  const count = (length: number, side: number) => {
    const step = stepOf(side, overlap);
    if (!(step > 0)) throw new Error(t('Marges ou gouttières trop grandes pour cette feuille.'));
    return Math.max(1, Math.ceil(((length * scale) / 100 - mm(overlap)) / step - 1e-6));
  };
  const gridOn = (landscape: boolean): PosterGrid => {
    const sheet = orientedSheet(options, landscape);
    return { columns: count(width, sheet.width), rows: count(height, sheet.height), landscape };
  };
  const [upright, wide] = [gridOn(false), gridOn(true)];
  return upright.columns * upright.rows <= wide.columns * wide.rows ? upright : wide;
}
