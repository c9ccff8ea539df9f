import { joinBytes } from '../../shared/joinBytes';
import { t } from '../i18n';
import { g3Encode, g4Encode } from './encodeFax';
import { lzwEncode } from './lzwEncode';
import { packBits } from './packBits';
import { type ColorMode, luma, onWhite, type Pixels } from './pixelColors';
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
  /** Those of fax machines know only black and white: other pages get "lzw". */
  compression: keyof typeof COMPRESSION_TAG;
}

export interface TiffPage {
  width: number;
  height: number;
  rgba: Pixels;
}

/** As it stands in the file. */
export interface CodedTiffPage extends TiffOptions {
  width: number;
  height: number;
  strip: Uint8Array<ArrayBuffer>;
}

/** A TIFF file with a picture for each page. What is transparent becomes white. */
export const encodeTiff = (pages: Iterable<TiffPage>, options: TiffOptions) =>
  joinTiff(Array.from(pages, page => encodeTiffPage(page, options)));

/** For `joinTiff`: the pixels of a page can go before the next one is drawn. */
export function encodeTiffPage({ width, height, rgba }: TiffPage, options: TiffOptions): CodedTiffPage {
  const { mode, dpi } = options;
  const rowBytes = { color: 3 * width, gray: width, bw: Math.ceil(width / 8) }[mode];
  const rows = new Uint8Array(rowBytes * height);
  for (let row = 0; row < height; row++)
    writeRow[mode](rgba, 4 * width * row, width, rows.subarray(row * rowBytes, (row + 1) * rowBytes));
  const isForFax = options.compression === 'g3' || options.compression === 'g4';
  const compression = isForFax && mode !== 'bw' ? 'lzw' : options.compression;
  return { width, height, mode, dpi, compression, strip: compress(rows, width, rowBytes, compression) };
}

const writeRow: Record<ColorMode, (pixels: Pixels, from: number, width: number, row: Uint8Array) => void> = {
  color(pixels, from, width, row) {
    for (let to = 0, at = from; to < 3 * width; at += 4) {
      for (let color = 0; color < 3; color++) row[to++] = onWhite(pixels, at + color, at + 3);
    }
  },
  gray(pixels, from, width, row) {
    for (let x = 0; x < width; x++) row[x] = luma(pixels, from + 4 * x);
  },
  /** 1 is black. */
  bw(pixels, from, width, row) {
    for (let x = 0; x < width; x++) {
      if (luma(pixels, from + 4 * x) < 128) row[x >> 3] = (row[x >> 3] as number) | (128 >> (x & 7));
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
export function joinTiff(pages: readonly CodedTiffPage[]): Uint8Array<ArrayBuffer> {
  if (pages.length === 0) throw new Error(t('aucune page à écrire'));
  const parts: Uint8Array[] = [];
  let length = 0;
  /** Gives where it begins, which is always an even place. */
  function add(part: Uint8Array) {
    const start = length;
    parts.push(part, new Uint8Array(part.length % 2));
    length += part.length + (part.length % 2);
    return start;
  }

  const header = new DataView(new ArrayBuffer(8));
  header.setUint16(0, 0x4949);
  header.setUint16(2, 42, true);
  add(new Uint8Array(header.buffer));
  /** Where the place of the next directory is written. */
  let [link, linkAt] = [header, 4];
  for (const page of pages) {
    const strip = add(page.strip);
    const bits = page.mode === 'color' ? add(new Uint8Array([8, 0, 8, 0, 8, 0])) : page.mode === 'gray' ? 8 : 1;
    const resolution = new DataView(new ArrayBuffer(8));
    resolution.setUint32(0, Math.round(page.dpi), true);
    resolution.setUint32(4, 1, true);
    const directory = directoryOf(entriesOf(page, { strip, bits, dpi: add(new Uint8Array(resolution.buffer)) }));
    link.setUint32(linkAt, add(new Uint8Array(directory.buffer)), true);
    [link, linkAt] = [directory, directory.byteLength - 4];
  }
  if (length > 0xffffffff)
    throw new Error(
      t('Ces pages dépassent les 4 Go d’un fichier TIFF : choisissez une résolution plus basse ou moins de pages.'),
    );
  return joinBytes(parts);
}

function entriesOf(
  { width, height, mode, compression, strip }: CodedTiffPage,
  at: { strip: number; bits: number; dpi: number },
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
    [273, LONG, 1, at.strip],
    [277, SHORT, 1, samples],
    [278, LONG, 1, height],
    [279, LONG, 1, strip.length],
    [282, RATIONAL, 1, at.dpi],
    [283, RATIONAL, 1, at.dpi],
    ...(compression === 'g3' ? [[292, LONG, 1, 0] as const] : []),
    ...(compression === 'g4' ? [[293, LONG, 1, 0] as const] : []),
    [296, SHORT, 1, 2],
  ];
}

/** It ends with the place of the next one, which is still 0. */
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
