import { joinBytes } from '../../../shared/joinBytes';
import { t } from '../../i18n';
import { g3Encode, g4Encode } from '../fax/encodeFax';
import { lzwEncode } from '../packing/lzwEncode';
import { packBits } from '../packing/packBits';
import { type PictureBand, wholePicture } from '../pictureBand';
import { blendedLuma, type ColorMode, onWhite, type Pixels } from '../pixelColors';
import { COLORS, COMPRESSION } from './tiffLayout';

export const COMPRESSION_TAG = {
  none: COMPRESSION.none,
  packbits: COMPRESSION.packBits,
  lzw: COMPRESSION.lzw,
  g3: COMPRESSION.group3,
  g4: COMPRESSION.group4,
};

export interface TiffOptions {
  mode: ColorMode;
  dpi: number;
  /** The compressions of fax machines know only black and white: other pages get "lzw". */
  compression: keyof typeof COMPRESSION_TAG;
}

export interface TiffPage {
  width: number;
  height: number;
  rgba: Pixels;
}

/** As it stands in the file, in strips from top to bottom. */
export interface CodedTiffPage<Data = Uint8Array<ArrayBuffer>> extends TiffOptions {
  width: number;
  height: number;
  /** Of each strip, but for the last one. */
  rows: number;
  strips: readonly { data: Data; length: number }[];
}

/** A TIFF file with a picture for each page. What is transparent becomes white. */
export const encodeTiff = (pages: Iterable<TiffPage>, options: TiffOptions) =>
  joinTiff(Array.from(pages, page => encodeTiffPage(page, options)));

/** For `joinTiff`: the pixels of a page can go before the next one is drawn. */
export function encodeTiffPage({ width, height, rgba }: TiffPage, options: TiffOptions): CodedTiffPage {
  const data = codeTiffStrip([wholePicture(rgba, width, height)], height, options);
  return tiffPage({ width, height, rows: height, strips: [{ data, length: data.length }] }, options);
}

/** Of strips that were coded with the same options. */
export const tiffPage = <Data>(
  page: Omit<CodedTiffPage<Data>, keyof TiffOptions>,
  options: TiffOptions,
): CodedTiffPage<Data> => ({ ...page, ...tiffCompression(options) });

function tiffCompression(options: TiffOptions): TiffOptions {
  const isForFax = options.compression === 'g3' || options.compression === 'g4';
  return isForFax && options.mode !== 'bw' ? { ...options, compression: 'lzw' } : options;
}

/** Of rows that follow each other. */
export function codeTiffStrip(bands: Iterable<PictureBand>, count: number, options: TiffOptions) {
  const { mode, compression } = tiffCompression(options);
  let [rows, at, rowBytes, width] = [new Uint8Array(), 0, 0, 0];
  for (const band of bands) {
    width = band.width;
    rowBytes = { color: 3 * width, gray: width, bw: Math.ceil(width / 8) }[mode];
    if (at === 0) rows = new Uint8Array(rowBytes * count);
    for (let row = 0; row < band.rows; row++, at += rowBytes)
      writeRow[mode](band.rgba, 4 * width * row, width, rows.subarray(at, at + rowBytes));
  }
  return compress(rows, width, rowBytes, compression);
}

const writeRow: Record<ColorMode, (pixels: Pixels, from: number, width: number, row: Uint8Array) => void> = {
  color(pixels, from, width, row) {
    for (let to = 0, at = from; to < 3 * width; at += 4) {
      for (let color = 0; color < 3; color++) row[to++] = onWhite(pixels, at + color, at + 3);
    }
  },
  gray(pixels, from, width, row) {
    for (let x = 0; x < width; x++) row[x] = blendedLuma(pixels, from + 4 * x);
  },
  /** 1 is black. */
  bw(pixels, from, width, row) {
    for (let x = 0; x < width; x++) {
      if (blendedLuma(pixels, from + 4 * x) < 128) row[x >> 3] = (row[x >> 3] as number) | (128 >> (x & 7));
    }
  },
};

function compress(
  rows: Uint8Array<ArrayBuffer>,
  width: number,
  rowBytes: number,
  compression: TiffOptions['compression'],
) {
  if (compression === 'g3') return g3Encode(rows, width);
  if (compression === 'g4') return g4Encode(rows, width);
  if (compression === 'lzw') return lzwEncode(rows);
  if (compression === 'none') return rows;
  const starts = Array.from({ length: rows.length / rowBytes }, (_, row) => row * rowBytes);
  return joinBytes(starts.map(start => packBits(rows.subarray(start, start + rowBytes))));
}

const [SHORT, LONG, RATIONAL] = [3, 4, 5];
type Entry = readonly [tag: number, type: number, count: number, value: number];

/** One file of all the pages. */
export const joinTiff = (pages: readonly CodedTiffPage[]) => joinBytes(tiffFile(pages));

/** The parts of such a file. */
export function tiffFile<Data>(pages: readonly CodedTiffPage<Data>[]): (Uint8Array<ArrayBuffer> | Data)[] {
  if (pages.length === 0) throw new Error(t('aucune page à écrire'));
  const parts: (Uint8Array<ArrayBuffer> | Data)[] = [];
  let length = 0;
  /** Gives where it begins, which is always an even place. */
  function add(data: Uint8Array<ArrayBuffer> | Data, size: number) {
    const start = length;
    parts.push(data, new Uint8Array(size % 2));
    length += size + (size % 2);
    return start;
  }
  const addView = ({ buffer }: DataView<ArrayBuffer>) => add(new Uint8Array(buffer), buffer.byteLength);
  /** A single number stands in the directory itself. */
  const list = (numbers: number[]) => (numbers.length === 1 ? (numbers[0] as number) : addView(longs(numbers)));

  const header = new DataView(new ArrayBuffer(8));
  header.setUint16(0, 0x4949);
  header.setUint16(2, 42, true);
  addView(header);
  /** Where the place of the next directory is written. */
  let [link, linkAt] = [header, 4];
  for (const page of pages) {
    const starts = page.strips.map(strip => add(strip.data, strip.length));
    const bits = page.mode === 'color' ? add(new Uint8Array([8, 0, 8, 0, 8, 0]), 6) : page.mode === 'gray' ? 8 : 1;
    const directory = directoryOf(
      entriesOf(page, {
        bits,
        starts: list(starts),
        lengths: list(page.strips.map(strip => strip.length)),
        dpi: addView(longs([Math.round(page.dpi), 1])),
      }),
    );
    link.setUint32(linkAt, addView(directory), true);
    [link, linkAt] = [directory, directory.byteLength - 4];
  }
  if (length > 0xffffffff)
    throw new Error(
      t('Ces pages dépassent les 4 Go d’un fichier TIFF : choisissez une résolution plus basse ou moins de pages.'),
    );
  return parts;
}

function longs(numbers: readonly number[]) {
  const view = new DataView(new ArrayBuffer(4 * numbers.length));
  for (const [index, number] of numbers.entries()) view.setUint32(4 * index, number, true);
  return view;
}

function entriesOf(
  { width, height, mode, compression, rows, strips }: CodedTiffPage<unknown>,
  at: { starts: number; lengths: number; bits: number; dpi: number },
): Entry[] {
  const samples = mode === 'color' ? 3 : 1;
  const colors = { color: COLORS.rgb, gray: COLORS.blackIsZero, bw: COLORS.whiteIsZero }[mode];
  return [
    [254, LONG, 1, 0],
    [256, LONG, 1, width],
    [257, LONG, 1, height],
    [258, SHORT, samples, at.bits],
    [259, SHORT, 1, COMPRESSION_TAG[compression]],
    [262, SHORT, 1, colors],
    [273, LONG, strips.length, at.starts],
    [277, SHORT, 1, samples],
    [278, LONG, 1, rows],
    [279, LONG, strips.length, at.lengths],
    [282, RATIONAL, 1, at.dpi],
    [283, RATIONAL, 1, at.dpi],
    ...(compression === 'g3' ? [[292, LONG, 1, 0] as const] : []),
    ...(compression === 'g4' ? [[293, LONG, 1, 0] as const] : []),
    [296, SHORT, 1, 2],
  ];
}

/** A directory ends with the place of the next one, which is still 0. */
function directoryOf(entries: readonly Entry[]) {
  const directory = new DataView(new ArrayBuffer(2 + 12 * entries.length + 4));
  directory.setUint16(0, entries.length, true);
  for (const [index, [tag, type, count, value]] of entries.entries()) {
    const at = 2 + 12 * index;
    directory.setUint16(at, tag, true);
    directory.setUint16(at + 2, type, true);
    directory.setUint32(at + 4, count, true);
    // A short value fills the first half of its field, which in this order of bytes is the same.
    directory.setUint32(at + 8, value, true);
  }
  return directory;
}
