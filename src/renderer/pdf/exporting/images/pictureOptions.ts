import type { PngOptions } from '../../../../core/images/encodePng';
import type { ColorMode } from '../../../../core/images/pixelColors';
import type { TiffOptions } from '../../../../core/images/tiff/encodeTiff';

export interface PictureOptions {
  format: 'png' | 'jpg' | 'tiff' | 'jp2';
  dpi: number;
  /** Of a page: a larger one is coarser. */
  mostPixels?: number;
  colors?: ColorMode;
  /** Of JPEG files, up to 1. */
  quality?: number;
  /** All pages in one TIFF file. */
  multipage?: boolean;
  compression?: TiffOptions['compression'];
  pngLevel?: number;
  pngFilter?: PngOptions['filter'];
  pngInterlace?: boolean;
}

export const DEFAULT_QUALITY = 0.9;

export const tiffOptions = ({
  colors: mode = 'color',
  dpi,
  compression = 'packbits',
}: PictureOptions): TiffOptions => ({
  mode,
  dpi,
  compression,
});

export const pngOptions = (options: PictureOptions): PngOptions => ({
  mode: options.colors ?? 'color',
  level: options.pngLevel ?? 6,
  filter: options.pngFilter ?? 'adaptive',
  interlace: options.pngInterlace ?? false,
  dpi: options.dpi,
});
