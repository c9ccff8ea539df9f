import { inflateUpTo } from '../../pdf/streams/inflateUpTo';
import { decodeFax } from '../fax/decodeFax';
import { unpackBits } from '../packing/unpackBits';
import { unpackLzw } from '../packing/unpackLzw';
import type { TiffDirectory } from './tiffDirectory';
import { blockBytes, COMPRESSION, cutShort, rowBytes, type TiffLayout, unknownCompression } from './tiffLayout';

/** LZW, which packs closest, writes up to 4,096 bytes as 12 bits. */
const LARGEST_RATIO = 2731;
/** Data of these kinds may hold differences from the pixel before. */
const PREDICTED = [COMPRESSION.lzw, COMPRESSION.zip, COMPRESSION.oldZip];
const DIFFERENCES = 2;

/** A plane of a block, in rows of whole bytes. Fails with a sentence for the user when it is damaged or unknown. */
export function unpackTiffBlock(
  stored: Uint8Array,
  rows: number,
  directory: TiffDirectory,
  layout: TiffLayout,
): Uint8Array {
  const { compression } = layout;
  if (compression === COMPRESSION.none) return stored;
  const length = blockBytes(layout, rows);
  const unpacked = unpack(stored, rows, directory, layout);
  if (unpacked.length < length) throw cutShort();
  const predictor = PREDICTED.includes(compression) ? directory.number('predictor', 1) : 1;
  if (predictor > DIFFERENCES) throw unknownCompression(compression);
  if (predictor === DIFFERENCES && layout.shared[0] * layout.shared[1] === 1)
    addNeighbours(unpacked, layout, directory.file.isLittle);
  return unpacked;
}

/** Less than all of it when it is damaged. */
function unpack(stored: Uint8Array, rows: number, directory: TiffDirectory, layout: TiffLayout): Uint8Array {
  const { compression, blockWidth } = layout;
  const length = blockBytes(layout, rows);
  const isTwoWay = (directory.number('faxOptions') & 1) === 1;
  if (compression === COMPRESSION.faxRows) return decodeFax(stored, 'rows', false, blockWidth, rows);
  if (compression === COMPRESSION.group3) return decodeFax(stored, 'group3', isTwoWay, blockWidth, rows);
  if (compression === COMPRESSION.group4) return decodeFax(stored, 'group4', false, blockWidth, rows);
  // Before memory is taken for it.
  if (length > LARGEST_RATIO * stored.length) throw cutShort();
  if (compression === COMPRESSION.lzw) return unpackLzw(stored, length);
  if (compression === COMPRESSION.packBits) {
    const unpacked = new Uint8Array(length);
    return unpacked.subarray(0, unpackBits(stored, unpacked));
  }
  if (compression !== COMPRESSION.zip && compression !== COMPRESSION.oldZip) throw unknownCompression(compression);
  try {
    return inflateUpTo(stored, length).subarray(0, length);
  } catch (cause) {
    throw cutShort(cause);
  }
}

/** Samples are stored as differences from the pixel before. */
function addNeighbours(data: Uint8Array, layout: TiffLayout, isLittle: boolean) {
  const size = Math.max(1, layout.bits / 8);
  const pixel = size * (layout.isPlanar ? 1 : layout.samples);
  const row = rowBytes(layout);
  for (let start = 0; start < data.length; start += row) {
    const end = start + row;
    if (size === 1) {
      for (let at = start + pixel; at < end; at++) data[at] = (data[at] as number) + (data[at - pixel] as number);
      continue;
    }
    for (let sample = start + pixel; sample < end; sample += size) {
      // From the lowest byte to the highest.
      for (let byte = 0, sum = 0; byte < size; byte++) {
        const at = sample + (isLittle ? byte : size - 1 - byte);
        sum = (sum >> 8) + (data[at] as number) + (data[at - pixel] as number);
        data[at] = sum;
      }
    }
  }
}
