import { t } from '../../i18n';
import { jpegHeader } from '../../pictures/jpegHeader';
import { checkSize, unreadable } from '../../pictures/rasterImage';
import type { TiffDirectory } from './tiffDirectory';

const FORMAT = 'TIFF';
export const cutShort = (cause?: unknown) => unreadable(FORMAT, t('données incomplètes'), cause);
export const unknownCompression = (compression: number) =>
  unreadable(FORMAT, t('compression {compression} non prise en charge', { compression }));
export const unknownColors = (mode: number) =>
  unreadable(FORMAT, t('mode de couleur {mode} non pris en charge', { mode }));
export const unknownDepth = (depth: number | string) =>
  unreadable(FORMAT, t('{depth} bits par couche non pris en charge', { depth }));

export const COMPRESSION = {
  none: 1,
  faxRows: 2,
  group3: 3,
  group4: 4,
  lzw: 5,
  oldJpeg: 6,
  jpeg: 7,
  zip: 8,
  packBits: 32773,
  oldZip: 32946,
};

/** What the samples of a pixel mean. */
export const COLORS = { whiteIsZero: 0, blackIsZero: 1, rgb: 2, palette: 3, cmyk: 5, ycc: 6 };

/** How the samples of an image lie in its file: in blocks, which are tiles, or strips as wide as the image. */
export interface TiffLayout {
  width: number;
  height: number;
  compression: number;
  colors: number;
  /** Of each sample. */
  bits: number;
  /** Of each pixel. */
  samples: number;
  /** A block holds one sample of its pixels: first come all blocks of the first. */
  isPlanar: boolean;
  isTiled: boolean;
  blockWidth: number;
  blockHeight: number;
  /** So many pixels, across and down, share their two samples of colour. */
  shared: readonly [number, number];
}

const MOST_SAMPLES = 16;

/** Fails with a sentence for the user when we can't read such an image. */
export function tiffLayout(directory: TiffDirectory): TiffLayout {
  const [width, height] = [directory.number('width'), directory.number('height')];
  const isTiled = directory.number('tileWidth') > 0;
  const compression = directory.number('compression', COMPRESSION.none);
  const [blockWidth, blockHeight] = isTiled
    ? [directory.number('tileWidth'), directory.number('tileHeight')]
    : [width, Math.min(height, (compression !== COMPRESSION.oldJpeg && directory.number('rowsPerStrip')) || height)];
  checkSize(FORMAT, width, height);
  checkSize(FORMAT, blockWidth, blockHeight);

  const [bits, samples] = [directory.number('bits', 1), directory.number('samples') || 1];
  const depths = directory.numbers('bits');
  if (bits < 1 || (bits > 16 && bits !== 32) || samples > MOST_SAMPLES || depths.some(depth => depth !== bits))
    throw unknownDepth(depths.join(' + '));
  const colors = directory.number('colors', samples < 3 ? COLORS.whiteIsZero : COLORS.rgb);
  const isShared = colors === COLORS.ycc && ![COMPRESSION.jpeg, COMPRESSION.oldJpeg].includes(compression);
  const [across = 2, down = 2] = isShared ? directory.numbers('subsampling') : [1, 1];
  const isPlanar = directory.number('planes') === 2 && samples > 1;
  if (![1, 2, 4].includes(across) || ![1, 2, 4].includes(down) || (isPlanar && across * down > 1))
    throw unknownColors(colors);
  return {
    width,
    height,
    compression,
    colors,
    bits,
    samples,
    isPlanar,
    isTiled,
    blockWidth,
    blockHeight,
    shared: [across, down],
  };
}

export interface TiffBlock {
  /** The place of its first pixel in the image. */
  x: number;
  y: number;
  /** How many rows it holds, also beyond the image. */
  rows: number;
  /** As it is stored, for each plane. */
  planes: Uint8Array[];
}

/** In rows from top to bottom. Fails with a sentence for the user when the file ends before they do. */
export function* tiffBlocks(directory: TiffDirectory, layout: TiffLayout): Generator<TiffBlock> {
  const { width, height, blockWidth, blockHeight, isTiled, isPlanar, samples, compression } = layout;
  const { bytes } = directory.file;
  if (compression === COMPRESSION.oldJpeg) {
    // A whole file, if anything we know.
    const start = directory.number('jpegOffset');
    const jpeg = bytes.subarray(start, start + directory.number('jpegLength'));
    if (!jpegHeader(jpeg)) throw unknownCompression(compression);
    yield { x: 0, y: 0, rows: height, planes: [jpeg] };
    return;
  }
  // Some writers call the tiles strips.
  const offsets = [...directory.numbers('tileOffsets'), ...directory.numbers('stripOffsets')];
  const lengths = [...directory.numbers('tileLengths'), ...directory.numbers('stripLengths')];
  const isReversed = directory.number('fillOrder') === 2 && compression !== COMPRESSION.jpeg;
  const across = Math.ceil(width / blockWidth);
  const count = across * Math.ceil(height / blockHeight);

  for (let index = 0; index < count; index++) {
    const y = Math.floor(index / across) * blockHeight;
    const rows = isTiled ? blockHeight : Math.min(blockHeight, height - y);
    const planes = Array.from({ length: isPlanar ? samples : 1 }, (_, plane) => {
      const start = offsets[plane * count + index] ?? 0;
      // The lengths of uncompressed data are often wrong, and not needed.
      const told = compression === COMPRESSION.none ? blockBytes(layout, rows) : lengths[plane * count + index];
      const length = told || bytes.length - start;
      if (start === 0 || length <= 0 || start + length > bytes.length) throw cutShort();
      const stored = bytes.subarray(start, start + length);
      return isReversed ? stored.map(reverseBits) : stored;
    });
    yield { x: (index % across) * blockWidth, y, rows, planes };
  }
}

export const rowBytes = ({ blockWidth, bits, samples, isPlanar }: TiffLayout) =>
  Math.ceil((blockWidth * bits * (isPlanar ? 1 : samples)) / 8);

/** Of a plane of a block, when it is unpacked. */
export function blockBytes(layout: TiffLayout, rows: number) {
  const [across, down] = layout.shared;
  if (across * down === 1) return rowBytes(layout) * rows;
  return Math.ceil(layout.blockWidth / across) * Math.ceil(rows / down) * (across * down + 2);
}

function reverseBits(byte: number) {
  let reversed = 0;
  for (let bit = 0; bit < 8; bit++) reversed |= ((byte >> bit) & 1) << (7 - bit);
  return reversed;
}
