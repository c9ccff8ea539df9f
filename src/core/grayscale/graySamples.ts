import type { UnpackedImage } from '../redaction/pictures';
import { type Colors, LIGHT } from './light';

/** A byte for each pixel. `decode` tells what the lowest and the highest sample of each component stand for. */
export function graySamples(image: UnpackedImage, colors: Colors, decode?: readonly number[]): Uint8Array<ArrayBuffer> {
  const { start, parts, most, count } = LIGHT[colors];
  const highest = 2 ** Math.min(image.bits, 8) - 1;
  /** By the samples of a component. */
  const table = (index: number, light: (value: number) => number) => {
    const [low = 0, high = most] = decode?.slice(2 * index) ?? [];
    return Float32Array.from({ length: highest + 1 }, (_, sample) => light(low + (sample / highest) * (high - low)));
  };
  const tables = parts.map((part, index) => table(index, value => 255 * part(value)));
  const black = count > 3 ? table(3, value => 1 - value) : undefined;

  const samples = samplesAsBytes(image);
  const gray = new Uint8ClampedArray(image.width * image.height);
  for (let pixel = 0, at = 0; pixel < gray.length; pixel++) {
    let light = 255 * start;
    for (const part of tables) light += part[samples[at++] as number] as number;
    gray[pixel] = black ? light * (black[samples[at++] as number] as number) : light;
  }
  return new Uint8Array(gray.buffer);
}

/** Without what fills up the rows; of 16 bits, the higher ones. */
export function samplesAsBytes({ data, width, height, bits, colors }: UnpackedImage): Uint8Array {
  const perRow = width * colors;
  const rowBytes = Math.ceil((perRow * bits) / 8);
  if (data.length < rowBytes * height) throw new Error('an image that is cut off');
  if (bits === 8) return data;
  const bytes = new Uint8Array(perRow * height);
  for (let row = 0, to = 0; row < height; row++) {
    for (let column = 0, at = 8 * row * rowBytes; column < perRow; column++, at += bits) {
      const byte = data[at >> 3] as number;
      bytes[to++] = bits === 16 ? byte : (byte >> (8 - bits - (at & 7))) & (2 ** bits - 1);
    }
  }
  return bytes;
}
