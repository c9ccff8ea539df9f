import { t } from '../i18n';

/** A decoded picture: 8-bit RGBA, not premultiplied, in rows from top to bottom. */
export interface RasterImage {
  width: number;
  height: number;
  pixels: Uint8Array<ArrayBuffer>;
}

const LONGEST_SIDE = 30_000;
const MOST_PIXELS = 200e6;

/** For the user, who learns why a picture can't be opened. */
export const unreadable = (format: string, why: string, cause?: unknown) =>
  new Error(t('{format} illisible : {why}', { format, why }), { cause });

/** Before memory is taken for a picture. */
export function checkSize(format: string, width: number, height: number) {
  const fits = (side: number) => side >= 1 && side <= LONGEST_SIDE;
  if (!fits(width) || !fits(height) || width * height > MOST_PIXELS)
    throw unreadable(format, t('taille {width} × {height} refusée', { width, height }));
}

/** Still all zero. */
export const emptyImage = (width: number, height: number): RasterImage => ({
  width,
  height,
  pixels: new Uint8Array(4 * width * height),
});
