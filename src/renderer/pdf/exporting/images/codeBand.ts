import openJpegUrl from '@cornerstonejs/codec-openjpeg/wasm?url';
import type { Size } from '../../../../core/geometry/geometry';
import { codeJpegRows, JPEG_END, jpegHead } from '../../../../core/images/encodeJpeg';
import { codePngRows, codeWholePng } from '../../../../core/images/encodePng';
import { encodeJpx, setJpxEncoder } from '../../../../core/images/jpeg2000/encodeJpx';
import {
  asTile,
  CODESTREAM_END,
  MOST_WITHOUT_TILES,
  TILE_SIDE,
  tiledHead,
} from '../../../../core/images/jpeg2000/jpxTiles';
import type { PictureBand } from '../../../../core/images/pictureBand';
import { type ColorMode, convertColors, type Pixels } from '../../../../core/images/pixelColors';
import { codeTiffStrip } from '../../../../core/images/tiff/encodeTiff';
import { penOf } from '../../pictures/canvas';
import { type Band, stripRows, wholeBlocks } from './bands';
import type { CodedBands } from './joinBands';
import { DEFAULT_QUALITY, type PictureOptions, pngOptions, tiffOptions } from './pictureOptions';

setJpxEncoder(openJpegUrl);

/** Rows of a page of this size. */
type DrawnBand = Band & Size;

type CodeBand<Coded> = (canvas: OffscreenCanvas, band: DrawnBand, options: PictureOptions) => Promise<Coded>;

const CODE: { [Format in keyof CodedBands]: CodeBand<CodedBands[Format]> } = {
  async png(canvas, band, options) {
    const png = pngOptions(options);
    const bands = rowsOf(canvas, band, png.mode === 'bw' ? 'bw' : 'color');
    // The browser knows only one level, as quick as ours is at the lowest.
    const isUsual = png.level > 0 && png.level < 9 && !png.interlace;
    if (isUsual && band.rows === band.height) return new Blob([await codeWholePng(bands, png)]);
    const rows = codePngRows(bands, png);
    return rows.map(pass => ({ ...pass, chunk: new Blob([pass.chunk]) }));
  },

  async jpg(canvas, band, { colors = 'color', quality = DEFAULT_QUALITY }) {
    if (band.rows < band.height) {
      const coded = Array.from(rowsOf(canvas, band, colors), rows => codeJpegRows(rows, quality));
      if (band.top === 0) coded.unshift(jpegHead(band.width, band.height, quality));
      return new Blob(band.isLast ? [...coded, JPEG_END] : coded);
    }
    for (const { rgba, width, rows, top } of colors === 'color' ? [] : rowsOf(canvas, band, colors))
      penOf(canvas).putImageData(new ImageData(rgba, width, rows), 0, top);
    return canvas.convertToBlob({ type: 'image/jpeg', quality });
  },

  async tiff(canvas, band, options) {
    const strips: Blob[] = [];
    for (let from = 0; from < band.rows; from += stripRows(band.width)) {
      const rows = Math.min(stripRows(band.width), band.rows - from);
      const strip = { ...band, top: band.top + from, rows };
      strips.push(new Blob([codeTiffStrip(rowsOf(canvas, strip, 'color', from), rows, tiffOptions(options))]));
    }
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

/** Of a page that a worker has drawn, for `joinBands`. */
export const codeBand = async (canvas: OffscreenCanvas, band: DrawnBand, options: PictureOptions) =>
  CODE[options.format](canvas, band, options);

/** How many pixels are read at once: the memory for those of a whole page would cost more time than to draw it. */
const READ_PIXELS = 250_000;

type CanvasRows = PictureBand & { rgba: Uint8ClampedArray<ArrayBuffer> };

/** In blocks of 8, from a row of the canvas on. */
function* rowsOf(
  canvas: OffscreenCanvas,
  { width, height, top, rows }: DrawnBand,
  colors: ColorMode,
  start = 0,
): Generator<CanvasRows> {
  const block = wholeBlocks(READ_PIXELS / width, 8);
  for (let from = 0; from < rows; from += block) {
    const count = Math.min(block, rows - from);
    const { data } = penOf(canvas).getImageData(0, start + from, width, count);
    convertColors(data, colors);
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
