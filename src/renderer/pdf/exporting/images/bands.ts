import type { Size } from '../../../../core/geometry/geometry';
import { t } from '../../../../core/i18n';
import { TILE_SIDE } from '../../../../core/images/jpeg2000/jpxTiles';
import type { PictureOptions } from './pictureOptions';

/** What is drawn of a page at once. */
export interface Band {
  /** In pixels from the top of the page. */
  top: number;
  rows: number;
  isLast: boolean;
}

/** The pixels of a band: browsers draw on few more than 200 million, and each drawer has its own. */
const MOST_PIXELS = 40_000_000;
/** Of a side: browsers draw no further, nor do JPEG files reach. */
const MOST_SIDE = 65_535;

/** Of a strip in TIFF files: a page for a printer is in one. */
export const stripRows = (width: number) => wholeBlocks(9_000_000 / width, 8);

/** A page that fits is drawn in one piece. */
export function bandsOf({ width, height }: Size, format: PictureOptions['format']): Band[] {
  if (width * height <= MOST_PIXELS) return [{ top: 0, rows: height, isLast: true }];
  const rows = wholeBlocks(MOST_PIXELS / width, format === 'jp2' ? TILE_SIDE : stripRows(width));
  return Array.from({ length: Math.ceil(height / rows) }, (_, index) => {
    const top = index * rows;
    return { top, rows: Math.min(rows, height - top), isLast: top + rows >= height };
  });
}

/** At least one. */
export const wholeBlocks = (rows: number, block: number) => Math.max(1, Math.floor(rows / block)) * block;

/** Of a file: it is in memory once as a whole. */
const MOST_BYTES = 2 ** 31;
const PIXEL_BYTES = { color: 3, gray: 1, bw: 1 / 8 };

/** Why pages of these sizes, in pixels, can't become such files. */
export function reasonTooLarge(pages: readonly Size[], options: PictureOptions) {
  const { format, dpi, colors = 'color', compression, multipage } = options;
  if (format === 'tiff' && compression === 'none') {
    const lengths = pages.map(({ width, height }) => width * height * PIXEL_BYTES[colors]);
    const length = multipage ? lengths.reduce((sum, each) => sum + each, 0) : Math.max(...lengths);
    if (length > MOST_BYTES)
      return t(
        'Sans compression, ce fichier TIFF dépasserait 2 Go : choisissez une compression, ou une résolution plus basse.',
      );
  }
  const sides = pages.map(({ width, height }) => (format === 'jpg' ? Math.max(width, height) : width));
  const n = sides.findIndex(side => side > MOST_SIDE) + 1;
  if (n === 0) return '';
  const most = Math.floor((dpi * MOST_SIDE) / Math.max(...sides));
  return format === 'jpg'
    ? t(
        'La page {n} est trop grande pour un fichier JPEG à {dpi} ppp : choisissez au plus {most} ppp, ou un autre format.',
        { n, dpi, most },
      )
    : t('La page {n} est trop grande pour une image à {dpi} ppp : choisissez au plus {most} ppp.', { n, dpi, most });
}
