import { clamp } from '../../../shared/clamp';
import { Bits } from '../packing/bits';
import type { TiffDirectory } from './tiffDirectory';
import { COLORS, rowBytes, type TiffLayout, unknownDepth } from './tiffLayout';

const FRACTIONS = 3;

/** The samples of a plane of a block as one byte each: 0 to 255, or numbers of a palette. */
export function samplesAsBytes(
  data: Uint8Array,
  rows: number,
  directory: TiffDirectory,
  layout: TiffLayout,
): Uint8Array {
  const { bits, blockWidth, samples, isPlanar, colors } = layout;
  if (bits === 8) return data;
  const isPalette = colors === COLORS.palette;
  const areFractions = directory.number('sampleFormat', 1) === FRACTIONS;
  if ((isPalette && bits > 8) || (areFractions && bits !== 32)) throw unknownDepth(bits);

  const perRow = blockWidth * (isPlanar ? 1 : samples);
  const bytes = new Uint8Array(perRow * rows);
  if (bits === 16 || bits === 32) {
    const view = new DataView(data.buffer, data.byteOffset, data.length);
    const { isLittle } = directory.file;
    for (let at = 0; at < bytes.length; at++) {
      if (bits === 16) bytes[at] = Math.round(view.getUint16(2 * at, isLittle) / 257);
      else if (areFractions) bytes[at] = Math.round(255 * clamp(view.getFloat32(4 * at, isLittle), 0, 1));
      else bytes[at] = view.getUint32(4 * at, isLittle) >>> 24;
    }
    return bytes;
  }
  const reader = new Bits(data);
  const scale = isPalette ? 1 : 255 / (2 ** bits - 1);
  const values = Uint8Array.from({ length: 2 ** bits }, (_, value) => Math.round(value * scale));
  for (let row = 0, to = 0; row < rows; row++) {
    for (let column = 0, at = 8 * row * rowBytes(layout); column < perRow; column++, at += bits)
      bytes[to++] = values[reader.peek(at) >> (16 - bits)] as number;
  }
  return bytes;
}

/** Puts the planes of a block together, pixel by pixel. */
export function interleave(planes: readonly Uint8Array[]): Uint8Array {
  const [first] = planes;
  if (!first || planes.length === 1) return first ?? new Uint8Array();
  const samples = new Uint8Array(first.length * planes.length);
  for (const [plane, values] of planes.entries())
    for (let at = 0, to = plane; at < values.length; at++, to += planes.length) samples[to] = values[at] as number;
  return samples;
}

/** Gives each pixel the two samples of colour that it shares with its neighbours. */
export function unshare(
  data: Uint8Array,
  rows: number,
  { blockWidth, shared: [across, down] }: TiffLayout,
): Uint8Array {
  if (across * down === 1) return data;
  const samples = new Uint8Array(3 * blockWidth * rows);
  const [groupBytes, groups] = [across * down + 2, Math.ceil(blockWidth / across)];
  for (let y = 0, to = 0; y < rows; y++) {
    for (let x = 0; x < blockWidth; x++) {
      const group = (Math.floor(y / down) * groups + Math.floor(x / across)) * groupBytes;
      samples[to++] = data[group + (y % down) * across + (x % across)] as number;
      samples[to++] = data[group + groupBytes - 2] as number;
      samples[to++] = data[group + groupBytes - 1] as number;
    }
  }
  return samples;
}
