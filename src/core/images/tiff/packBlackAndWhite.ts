import { decodeFax } from '../fax/decodeFax';
import { g4Encode } from '../fax/encodeFax';
import type { PackedTiff } from './tiff';
import { tiffPalette } from './tiffColors';
import type { TiffDirectory } from './tiffDirectory';
import { COLORS, COMPRESSION, cutShort, rowBytes, type TiffLayout, tiffBlocks } from './tiffLayout';
import { unpackTiffBlock } from './unpackTiffBlock';

/** Dotted areas make fax data large; others shrink to a twentieth. */
const LEAST_RATIO = 4;

/** Nothing for an image that has other colours. */
export function packBlackAndWhite(source: TiffDirectory, layout: TiffLayout): PackedTiff | undefined {
  const ones = colorOfOnes(source, layout);
  if (!ones) return undefined;
  const { width, height, blockHeight, isTiled, compression } = layout;
  const blocks = tiffBlocks(source, layout);
  if (compression === COMPRESSION.group4 && !isTiled && blockHeight === height) {
    const [bytes = new Uint8Array()] = [...blocks].flatMap(({ planes }) => planes);
    // The first row tells whether it is fax data at all.
    if (decodeFax(bytes, 'group4', false, width, 1).length === 0) throw cutShort();
    return { format: 'fax', bytes, parameters: { K: -1, BlackIs1: ones === 'white' } };
  }
  const [row, blockRow] = [Math.ceil(width / 8), rowBytes(layout)];
  const bits = new Uint8Array(row * height);
  for (const { x, y, rows, planes } of blocks) {
    const unpacked = unpackTiffBlock(planes[0] as Uint8Array, rows, source, layout);
    for (let line = 0; line < Math.min(rows, height - y); line++) {
      const part = unpacked.subarray(line * blockRow, line * blockRow + Math.min(blockRow, row - x / 8));
      bits.set(part, (y + line) * row + x / 8);
    }
  }
  if (ones === 'white') invert(bits);
  const fax = g4Encode(bits, width, Math.ceil(bits.length / LEAST_RATIO));
  if (fax) return { format: 'fax', bytes: fax, parameters: { K: -1, BlackIs1: false } };
  invert(bits);
  return { format: 'gray', bytes: bits, bitsPerComponent: 1 };
}

/** Of an image that is only black and white. */
function colorOfOnes(source: TiffDirectory, { bits, samples, colors, width, blockWidth }: TiffLayout) {
  if (bits !== 1 || samples !== 1 || (blockWidth < width && blockWidth % 8 !== 0)) return undefined;
  if (colors === COLORS.whiteIsZero) return 'black';
  if (colors === COLORS.blackIsZero) return 'white';
  const palette = colors === COLORS.palette ? tiffPalette(source).join() : '';
  if (palette === '255,0,255,0,255,0') return 'black';
  return palette === '0,255,0,255,0,255' ? 'white' : undefined;
}

function invert(bits: Uint8Array) {
  for (let at = 0; at < bits.length; at++) bits[at] = ~(bits[at] as number);
}
