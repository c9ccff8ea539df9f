import { joinBytes } from '../../shared/joinBytes';
import type { Size } from '../geometry/geometry';
import { PNG_END, PNG_START, pngChunk, uint32 } from '../pdf/joinPng';
import { adler, DEFLATE_END, deflatePart, joinedAdler, ZLIB_START } from '../pdf/streams/deflatePart';
import { FILTER_ID, type PngFilter, writeFiltered } from '../pictures/pngFilters';
import { type PngPass, pngPasses } from '../pictures/pngPasses';
import { type PictureBand, wholePicture } from './pictureBand';
import { type ColorMode, onWhite, type Pixels } from './pixelColors';

export interface PngOptions {
  /** 8-bit RGB, 8-bit grey, or 1-bit black and white. */
  mode: ColorMode;
  /** Of the compression: 0 to 9. */
  level: number;
  filter: PngFilter | 'adaptive';
  interlace: boolean;
  dpi?: number;
}

/** A PNG file of RGBA pixels. What is transparent becomes white. */
export function encodePng(pixels: Pixels, width: number, height: number, options: PngOptions) {
  const rows = codePngRows([wholePicture(pixels, width, height)], options);
  return joinBytes(pngFile({ width, height }, options, [rows]));
}

/** Some rows of a picture in one of its passes, as a chunk of its file. */
export interface PngRows<Data = Uint8Array<ArrayBuffer>> {
  chunk: Data;
  /** Of the lines before their compression. */
  length: number;
  sum: number;
}

/**
 * The rows of each pass, from bands that follow each other. What is above or below them may be coded elsewhere at the
 * same time.
 */
export function codePngRows(bands: Iterable<PictureBand>, options: PngOptions): PngRows[] {
  let passes: PassCoder[] | undefined;
  for (const band of bands) {
    passes ??= pngPasses(band.width, band.height, BITS[options.mode], options.interlace).map(pass =>
      codePass(pass, options),
    );
    for (const { add } of passes) add(band);
  }
  return passes?.map(({ finish }) => finish()) ?? [];
}

/** All of a picture, for `wholePngFile`: what the browser compresses itself takes a third of the time. */
export async function codeWholePng(bands: Iterable<PictureBand>, options: Omit<PngOptions, 'level' | 'interlace'>) {
  const { readable, writable } = new CompressionStream('deflate');
  const packed = new Response(readable).arrayBuffer();
  const writer = writable.getWriter();
  let linesOf: ReturnType<typeof filterPass> | undefined;
  for (const band of bands) {
    linesOf ??= filterPass(pngPasses(band.width, band.height, BITS[options.mode], false)[0] as PngPass, options);
    await writer.write(linesOf(band));
  }
  await writer.close();
  return pngChunk('IDAT', new Uint8Array(await packed));
}

type PassCoder = ReturnType<typeof codePass>;

function codePass(pass: PngPass, options: PngOptions) {
  const linesOf = filterPass(pass, options);
  const packed = deflatePart(options.level);
  let [length, sum] = [0, 1];
  return {
    add(band: PictureBand) {
      const lines = linesOf(band);
      packed.add(lines);
      length += lines.length;
      sum = joinedAdler(sum, adler(lines), lines.length);
    },
    finish: (): PngRows => ({ chunk: pngChunk('IDAT', packed.finish()), length, sum }),
  };
}

/** Gives the lines of bands that follow each other, as they are before their compression. */
function filterPass(pass: PngPass, { mode, filter }: Pick<PngOptions, 'mode' | 'filter'>) {
  const { column, columnStep, columns, rowBytes } = pass;
  const pixelBytes = mode === 'color' ? 3 : 1;
  // The filters look at the pixel before: zeros stand in front of the first.
  let [line, above] = [new Uint8Array(pixelBytes + rowBytes), new Uint8Array(pixelBytes + rowBytes)];
  let isFirst = true;
  return ({ rgba, width, top, rows }: PictureBand) => {
    const first = Math.max(0, Math.ceil((top - pass.row) / pass.rowStep));
    const end = Math.min(pass.rows, Math.ceil((top + rows - pass.row) / pass.rowStep));
    const lines = new Uint8Array(Math.max(0, end - first) * (1 + rowBytes));
    for (let index = first; index < end; index++) {
      const from = 4 * ((pass.row + index * pass.rowStep - top) * width + column);
      writeRow[mode](rgba, from, 4 * columnStep, columns, line.subarray(pixelBytes));
      // The row above is not known here.
      const allowed = isFirst && index > 0 && filter !== 'none' ? 'sub' : filter;
      const chosen = allowed === 'adaptive' ? undefined : FILTER_ID[allowed];
      writeFiltered(line, above, pixelBytes, chosen, lines, (index - first) * (1 + rowBytes));
      [line, above] = [above, line];
      isFirst = false;
    }
    return lines;
  };
}

const BITS = { color: 24, gray: 8, bw: 1 };
const METRES_PER_INCH = 0.0254;

/** The parts of a file, from the rows of its picture from top to bottom. */
export function pngFile<Data>(
  size: Size,
  options: PngOptions,
  bands: readonly (readonly PngRows<Data>[])[],
): (Uint8Array<ArrayBuffer> | Data)[] {
  const passes = bands[0]?.map((_, pass) => bands.flatMap(rows => rows[pass] ?? [])) ?? [];
  const parts = passes.flat();
  const sum = parts.reduce((sum, part) => joinedAdler(sum, part.sum, part.length), 1);
  return [
    ...pngHead(size, options),
    pngChunk('IDAT', ZLIB_START),
    ...parts.map(({ chunk }) => chunk),
    pngChunk('IDAT', joinBytes([DEFLATE_END, uint32(sum)])),
    PNG_END,
  ];
}

export const wholePngFile = <Data>(size: Size, options: PngOptions, chunk: Data) => [
  ...pngHead(size, options),
  chunk,
  PNG_END,
];

function pngHead({ width, height }: Size, { mode, interlace, dpi }: PngOptions) {
  const kind = new Uint8Array([mode === 'bw' ? 1 : 8, mode === 'color' ? 2 : 0, 0, 0, Number(interlace)]);
  const perMetre = dpi && Math.round(dpi / METRES_PER_INCH);
  return [
    PNG_START,
    pngChunk('IHDR', joinBytes([uint32(width, height), kind])),
    ...(perMetre ? [pngChunk('pHYs', joinBytes([uint32(perMetre, perMetre), new Uint8Array([1])]))] : []),
  ];
}

type WriteRow = (pixels: Pixels, first: number, step: number, count: number, row: Uint8Array) => void;

/** Writes pixels from `first` on, `step` bytes apart, as they stand in the file. */
const writeRow: Record<PngOptions['mode'], WriteRow> = {
  color(pixels, first, step, count, row) {
    for (let index = 0, from = first, to = 0; index < count; index++, from += step, to += 3) {
      const isOpaque = pixels[from + 3] === 255;
      for (let part = 0; part < 3; part++)
        row[to + part] = isOpaque ? (pixels[from + part] as number) : onWhite(pixels, from + part, from + 3);
    }
  },
  gray(pixels, first, step, count, row) {
    for (let index = 0, from = first; index < count; index++, from += step) row[index] = lumaOfRounded(pixels, from);
  },
  bw(pixels, first, step, count, row) {
    row.fill(0);
    for (let index = 0, from = first; index < count; index++, from += step) {
      if (lumaOfRounded(pixels, from) >= 128) row[index >> 3] = (row[index >> 3] as number) | (128 >> (index & 7));
    }
  },
};

/** Of the colours as they are seen on white, each of them rounded. */
const lumaOfRounded = (pixels: Pixels, at: number) =>
  Math.round(
    0.299 * onWhite(pixels, at, at + 3) +
      0.587 * onWhite(pixels, at + 1, at + 3) +
      0.114 * onWhite(pixels, at + 2, at + 3),
  );
