import { joinBytes } from '../../../shared/joinBytes';
import { bytesToNumber } from '../../pdf/strings';
import { jpegHeader } from '../../pictures/jpegHeader';
import type { TiffDirectory } from './tiffDirectory';
import { COLORS, COMPRESSION, type TiffLayout, tiffBlocks } from './tiffLayout';

const [MARK, START, END, FRAME, SCAN, RESTART_EVERY, RESTART] = [0xff, 0xd8, 0xd9, 0xc0, 0xda, 0xdd, 0xd0];
const marker = (code: number) => new Uint8Array([MARK, code]);

const isMark = (bytes: Uint8Array, at: number, code: number) => bytes[at] === MARK && bytes[at + 1] === code;

/** A block with the tables that all blocks share, as a file by itself. */
export function wholeJpeg(stored: Uint8Array, directory: TiffDirectory, { colors }: TiffLayout): Uint8Array {
  const tables = directory.bytes('jpegTables');
  const ends = isMark(tables, tables.length - 2, END) ? tables.length - 2 : tables.length;
  // "Adobe", version 100, no flags, and whether the colours are YCbCr: without it readers would guess.
  const told = [0x41, 0x64, 0x6f, 0x62, 0x65, 0, 100, 0, 0, 0, 0, Number(colors === COLORS.ycc)];
  return joinBytes([
    marker(START),
    marker(0xee),
    new Uint8Array([0, 14, ...told]),
    tables.subarray(2, ends),
    isMark(stored, 0, START) ? stored.subarray(2) : stored,
  ]);
}

/** The image as one JPEG file, without a loss; nothing when its blocks can't be joined. */
export function packedJpeg(directory: TiffDirectory, layout: TiffLayout): Uint8Array | undefined {
  const { width, height, colors, isPlanar, blockWidth, blockHeight } = layout;
  const isKnown = [COLORS.blackIsZero, COLORS.rgb, COLORS.ycc].includes(colors);
  if (
    ![COMPRESSION.jpeg, COMPRESSION.oldJpeg].includes(layout.compression) ||
    !isKnown ||
    isPlanar ||
    blockWidth !== width
  )
    return undefined;
  const strips = Array.from(tiffBlocks(directory, layout), ({ planes }) =>
    wholeJpeg(planes[0] as Uint8Array, directory, layout),
  );
  const joined = strips.length === 1 ? strips[0] : joinStrips(strips, blockHeight, height);
  const header = joined && jpegHeader(joined);
  return header?.width === width && header.height === height ? joined : undefined;
}

/** Each strip begins anew, as a JPEG file may do after each of its rows. */
function joinStrips(strips: readonly Uint8Array[], stripHeight: number, height: number) {
  const parts = strips.map(partsOf);
  const [first] = parts;
  if (!first || stripHeight % first.unit.height !== 0) return undefined;
  const units = Math.ceil(first.width / first.unit.width) * (stripHeight / first.unit.height);
  const sameHead = (head: Uint8Array) =>
    head.length === first.head.length && head.every((byte, at) => byte === first.head[at]);
  if (units > 0xffff || !parts.every(part => part && sameHead(part.head))) return undefined;
  const head = first.head.slice();
  head.set([height >> 8, height & 255], first.heightAt);
  return joinBytes([
    head.subarray(0, first.scanAt),
    marker(RESTART_EVERY),
    new Uint8Array([0, 4, units >> 8, units & 255]),
    head.subarray(first.scanAt),
    ...parts.flatMap((part, index) => [
      ...(index > 0 ? [marker(RESTART + ((index - 1) % 8))] : []),
      part?.data ?? new Uint8Array(),
    ]),
    marker(END),
  ]);
}

interface JpegParts {
  /** All before the data, without the height. */
  head: Uint8Array;
  heightAt: number;
  /** Of the last marker of the head. */
  scanAt: number;
  data: Uint8Array;
  width: number;
  /** In pixels: what is stored together. */
  unit: { width: number; height: number };
}

/** Nothing for a file that has more than one scan, or restarts already. */
function partsOf(jpeg: Uint8Array): JpegParts | undefined {
  let frame: Pick<JpegParts, 'heightAt' | 'width' | 'unit'> | undefined;
  for (let at = 2; at + 4 < jpeg.length && jpeg[at] === MARK; at += 2 + bytesToNumber(jpeg, at + 2, at + 4)) {
    const code = jpeg[at + 1] as number;
    if (code === FRAME || code === FRAME + 1) {
      const factors = Array.from({ length: jpeg[at + 9] as number }, (_, color) => jpeg[at + 11 + 3 * color] ?? 0);
      // A single colour is stored block by block, whatever its factors.
      const most = (shift: number) =>
        factors.length === 1 ? 1 : Math.max(1, ...factors.map(factor => (factor >> shift) & 15));
      const unit = { width: 8 * most(4), height: 8 * most(0) };
      frame = { heightAt: at + 5, width: bytesToNumber(jpeg, at + 7, at + 9), unit };
    }
    if (code === RESTART_EVERY) return undefined;
    if (code !== SCAN) continue;
    const start = at + 2 + bytesToNumber(jpeg, at + 2, at + 4);
    const end = endOfData(jpeg, start);
    if (!frame || (end < jpeg.length && !isMark(jpeg, end, END))) return undefined;
    const head = jpeg.slice(0, start);
    head.fill(0, frame.heightAt, frame.heightAt + 2);
    return { ...frame, head, scanAt: at, data: jpeg.subarray(start, end) };
  }
  return undefined;
}

/** Where the next marker stands; a zero after its first byte means that it is none. */
function endOfData(jpeg: Uint8Array, start: number) {
  let at = jpeg.indexOf(MARK, start);
  while (at >= 0 && jpeg[at + 1] === 0) at = jpeg.indexOf(MARK, at + 2);
  return at < 0 ? jpeg.length : at;
}
