import { zlibSync } from 'fflate';
import { joinBytes } from '../../shared/joinBytes';
import { latin1Bytes } from './strings';

/** Bytes of the pixels one after the other, so many for each. */
export interface Samples {
  bytes: Uint8Array;
  count: 1 | 3;
}

/** By the number of bytes for each pixel: grey or RGB, without and with transparency. */
const COLOR_TYPES = [0, 0, 4, 2, 6];

/** A PNG (ISO 15948) of grey or coloured pixels and how opaque each is. */
export function pngFile(width: number, height: number, color: Samples, alpha?: Uint8Array): Uint8Array {
  const pixelBytes = color.count + (alpha ? 1 : 0);
  // Each row begins with how it is predicted: not at all.
  const rows = new Uint8Array(height * (1 + width * pixelBytes));
  let at = 0;
  for (let pixel = 0; pixel < width * height; pixel++) {
    if (pixel % width === 0) at++;
    for (let part = 0; part < color.count; part++) rows[at++] = color.bytes[pixel * color.count + part] as number;
    if (alpha) rows[at++] = alpha[pixel] as number;
  }
  const header = new Uint8Array([0, 0, 0, 0, 0, 0, 0, 0, 8, COLOR_TYPES[pixelBytes] as number, 0, 0, 0]);
  const view = new DataView(header.buffer);
  view.setUint32(0, width);
  view.setUint32(4, height);
  // It is made to be shown, and to be taken apart again.
  const data = zlibSync(rows, { level: 1 });
  return joinBytes([
    new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', data),
    chunk('IEND', new Uint8Array()),
  ]);
}

function chunk(name: string, data: Uint8Array) {
  const body = joinBytes([latin1Bytes(name), data]);
  const ends = new DataView(new ArrayBuffer(8));
  ends.setUint32(0, data.length);
  ends.setUint32(4, checksum(body));
  return joinBytes([new Uint8Array(ends.buffer, 0, 4), body, new Uint8Array(ends.buffer, 4)]);
}

const REMAINDERS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

function checksum(bytes: Uint8Array) {
  let value = 0xffffffff;
  for (const byte of bytes) value = (REMAINDERS[(value ^ byte) & 255] as number) ^ (value >>> 8);
  return ~value >>> 0;
}
