import openJpegUrl from '@cornerstonejs/codec-openjpeg/wasm?url';
import type { Size } from '../../../../core/document/geometry';
import { codeJpegRows, JPEG_END, jpegHead } from '../../../../core/images/encodeJpeg';
import { encodeJpx, setJpxEncoder } from '../../../../core/images/encodeJpx';
import { codePngRows } from '../../../../core/images/encodePng';
import { codeTiffStrip } from '../../../../core/images/encodeTiff';
import { asTile, CODESTREAM_END, TILE_SIDE, tiledHead } from '../../../../core/images/jpxTiles';
import type { PictureBand } from '../../../../core/images/pictureBand';
import { convertColors, type Pixels } from '../../../../core/images/pixelColors';
import { penOf } from '../../pictures/canvas';
import { type Band, rowsAtOnce } from './bands';
import type { CodedBands } from './joinBands';
import { DEFAULT_QUALITY, type PictureOptions, pngOptions, tiffOptions } from './pictureOptions';

setJpxEncoder(openJpegUrl);

/** Rows of a page of this size. */
type DrawnBand = Band & Size;

type CodeBand<Coded> = (canvas: OffscreenCanvas, band: DrawnBand, options: PictureOptions) => Promise<Coded>;

const CODE: { [Format in keyof CodedBands]: CodeBand<CodedBands[Format]> } = {
  async png(canvas, band, options) {
    const coded: CodedBands['png'] = [];
    for (const rows of rowsOf(canvas, band)) {
      if (options.colors === 'bw') convertColors(rows.rgba, 'bw');
      coded.push(codePngRows(rows, pngOptions(options)).map(each => ({ ...each, chunk: new Blob([each.chunk]) })));
    }
    return coded;
  },

  async jpg(canvas, band, { colors = 'color', quality = DEFAULT_QUALITY }) {
    const isWhole = band.rows === band.height;
    const coded: BlobPart[] = band.top === 0 ? [jpegHead(band.width, band.height, quality)] : [];
    for (const rows of isWhole && colors === 'color' ? [] : rowsOf(canvas, band)) {
      convertColors(rows.rgba, colors);
      if (isWhole) penOf(canvas).putImageData(new ImageData(rows.rgba, rows.width, rows.rows), 0, rows.top);
      else coded.push(codeJpegRows(rows, quality));
    }
    if (band.isLast) coded.push(JPEG_END);
    return isWhole ? canvas.convertToBlob({ type: 'image/jpeg', quality }) : new Blob(coded);
  },

  async tiff(canvas, band, options) {
    const strips: Blob[] = [];
    for (const rows of rowsOf(canvas, band)) strips.push(new Blob([codeTiffStrip(rows, tiffOptions(options))]));
    return strips;
  },

  async jp2(canvas, { width, height, top, rows, isLast }, { colors = 'color' }) {
    const components = colors === 'color' ? 3 : 1;
    const code = (left: number, from: number, width: number, rows: number) => {
      const { data } = penOf(canvas).getImageData(left, from, width, rows);
      convertColors(data, colors);
      return encodeJpx(samplesOf(data, components), width, rows, components);
    };
    if (width * height <= MOST_WITHOUT_TILES) return new Blob([await code(0, 0, width, height)]);
    const coded: BlobPart[] = [];
    const across = Math.ceil(width / TILE_SIDE);
    for (let from = 0; from < rows; from += TILE_SIDE) {
      for (let column = 0; column < across; column++) {
        const left = column * TILE_SIDE;
        const sides = [Math.min(TILE_SIDE, width - left), Math.min(TILE_SIDE, rows - from)] as const;
        const codestream = await code(left, from, ...sides);
        const index = ((top + from) / TILE_SIDE) * across + column;
        if (index === 0) coded.push(tiledHead(codestream, width, height));
        coded.push(asTile(codestream, index));
      }
    }
    return new Blob(isLast ? [...coded, CODESTREAM_END] : coded);
  },
};

/** The encoder takes thirty times as many bytes. */
const MOST_WITHOUT_TILES = 9_000_000;

/** Of a page that a worker has drawn, for `joinBands`. */
export const codeBand = async (canvas: OffscreenCanvas, band: DrawnBand, options: PictureOptions) =>
  CODE[options.format](canvas, band, options);

type CanvasBand = PictureBand & { rgba: Uint8ClampedArray<ArrayBuffer> };

/** In pieces: the pixels of all would be in memory a second time. */
function* rowsOf(canvas: OffscreenCanvas, { width, height, top, rows }: DrawnBand): Generator<CanvasBand> {
  for (let from = 0; from < rows; from += rowsAtOnce(width)) {
    const count = Math.min(rowsAtOnce(width), rows - from);
    const { data } = penOf(canvas).getImageData(0, from, width, count);
    yield { width, height, top: top + from, rows: count, rgba: data as Uint8ClampedArray<ArrayBuffer> };
  }
}

function samplesOf(rgba: Pixels, components: 1 | 3) {
  const samples = new Uint8Array((rgba.length / 4) * components);
  for (let from = 0, to = 0; from < rgba.length; from += 4) {
    for (let each = 0; each < components; each++) samples[to++] = rgba[from + each] as number;
  }
  return samples;
}
