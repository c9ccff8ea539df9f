import { type DeflateOptions, zlibSync } from 'fflate';
import { clamp } from '../../shared/clamp';
import { joinBytes } from '../../shared/joinBytes';
import { joinPng, uint32 } from '../pdf/joinPng';
import { type ColorMode, onWhite, type Pixels } from './pixelColors';
import { FILTER_ID, type PngFilter, writeFiltered } from './pngFilters';
import { lengthOfPasses, pngPasses } from './pngPasses';

export interface PngOptions {
  /** 8-bit RGB, 8-bit grey, or 1-bit black and white. */
  mode: ColorMode;
  /** Of the compression: 0 to 9. */
  level: number;
  filter: PngFilter | 'adaptive';
  interlace: boolean;
  dpi?: number;
}

const METRES_PER_INCH = 0.0254;

/** A PNG file of RGBA pixels. What is transparent becomes white. */
export function encodePng(
  pixels: Pixels,
  width: number,
  height: number,
  { mode, level, filter, interlace, dpi }: PngOptions,
): Uint8Array<ArrayBuffer> {
  const isColor = mode === 'color';
  const pixelBits = mode === 'bw' ? 1 : isColor ? 24 : 8;
  const pixelBytes = isColor ? 3 : 1;
  const passes = pngPasses(width, height, pixelBits, interlace);
  const lines = new Uint8Array(lengthOfPasses(passes));
  let at = 0;
  for (const { column, row, columnStep, rowStep, columns, rows, rowBytes } of passes) {
    // The filters look at the pixel before: zeros stand in front of the first.
    let [line, above] = [new Uint8Array(pixelBytes + rowBytes), new Uint8Array(pixelBytes + rowBytes)];
    for (let index = 0; index < rows; index++) {
      const first = 4 * ((row + index * rowStep) * width + column);
      writeRow[mode](pixels, first, 4 * columnStep, columns, line.subarray(pixelBytes));
      writeFiltered(line, above, pixelBytes, filter === 'adaptive' ? undefined : FILTER_ID[filter], lines, at);
      at += 1 + rowBytes;
      [line, above] = [above, line];
    }
  }

  const perMetre = dpi && Math.round(dpi / METRES_PER_INCH);
  return joinPng({
    IHDR: joinBytes([
      uint32(width, height),
      new Uint8Array([mode === 'bw' ? 1 : 8, isColor ? 2 : 0, 0, 0, Number(interlace)]),
    ]),
    ...(perMetre ? { pHYs: joinBytes([uint32(perMetre, perMetre), new Uint8Array([1])]) } : {}),
    IDAT: zlibSync(lines, { level: clamp(Math.round(level), 0, 9) as DeflateOptions['level'] }),
  });
}

type WriteRow = (pixels: Pixels, first: number, step: number, count: number, row: Uint8Array) => void;

/** Writes pixels from `first` on, `step` bytes apart, as they stand in the file. */
const writeRow: Record<PngOptions['mode'], WriteRow> = {
  color(pixels, first, step, count, row) {
    for (let index = 0, from = first, to = 0; index < count; index++, from += step) {
      row[to++] = onWhite(pixels, from, from + 3);
      row[to++] = onWhite(pixels, from + 1, from + 3);
      row[to++] = onWhite(pixels, from + 2, from + 3);
    }
  },
  gray(pixels, first, step, count, row) {
    for (let index = 0, from = first; index < count; index++, from += step) row[index] = luma(pixels, from);
  },
  bw(pixels, first, step, count, row) {
    row.fill(0);
    for (let index = 0, from = first; index < count; index++, from += step) {
      if (luma(pixels, from) >= 128) row[index >> 3] = (row[index >> 3] as number) | (128 >> (index & 7));
    }
  },
};

/** Of the rounded colours. */
const luma = (pixels: Pixels, at: number) =>
  Math.round(
    0.299 * onWhite(pixels, at, at + 3) +
      0.587 * onWhite(pixels, at + 1, at + 3) +
      0.114 * onWhite(pixels, at + 2, at + 3),
  );
