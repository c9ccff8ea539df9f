import type { Size } from '../../../../core/geometry/geometry';
import { type PngRows, pngFile, wholePngFile } from '../../../../core/images/encodePng';
import { jp2Head } from '../../../../core/images/jpeg2000/wrapJp2';
import { type CodedTiffPage, tiffFile, tiffPage } from '../../../../core/images/tiff/encodeTiff';
import { stripRows } from './bands';
import { type PictureOptions, pngOptions, tiffOptions } from './pictureOptions';

/** What workers give of a page for each format. The browser keeps it, and not the page. */
export interface CodedBands {
  /** Of each pass, or the whole picture. */
  png: PngRows<Blob>[] | Blob;
  jpg: Blob;
  tiff: Blob[];
  jp2: Blob;
}

type JoinBands<Coded> = (page: Size, options: PictureOptions, bands: readonly Coded[]) => BlobPart[];

const JOIN: { [Format in keyof CodedBands]: JoinBands<CodedBands[Format]> } = {
  png(page, options, bands) {
    const [whole] = bands;
    return whole instanceof Blob
      ? wholePngFile(page, pngOptions(options), whole)
      : pngFile(page, pngOptions(options), bands as PngRows<Blob>[][]);
  },
  jpg: (_page, _options, bands) => [...bands],
  tiff: (page, options, bands) => tiffFile([joinTiffBands(page, options, bands)]),
  jp2({ width, height }, { colors = 'color' }, bands) {
    const length = bands.reduce((sum, { size }) => sum + size, 0);
    return [jp2Head(length, width, height, colors === 'color' ? 3 : 1), ...bands];
  },
};

/** The file of a page. */
export const joinBands = (page: Size, options: PictureOptions, bands: readonly CodedBands[keyof CodedBands][]) =>
  JOIN[options.format](page, options, bands as never[]);

/** The page of a TIFF file that has others. */
export function joinTiffBands(
  { width, height }: Size,
  options: PictureOptions,
  bands: readonly CodedBands['tiff'][],
): CodedTiffPage<Blob> {
  const strips = bands.flat().map(data => ({ data, length: data.size }));
  return tiffPage({ width, height, rows: Math.min(height, stripRows(width)), strips }, tiffOptions(options));
}
