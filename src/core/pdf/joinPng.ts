import { joinBytes } from '../../shared/joinBytes';
import { latin1Bytes } from './strings';

/** A PNG file (ISO 15948) of its chunks: the name of each and its data. */
export const joinPng = (chunks: Readonly<Record<string, Uint8Array>>): Uint8Array<ArrayBuffer> =>
  joinBytes([PNG_START, ...Object.entries(chunks).map(([name, data]) => pngChunk(name, data)), PNG_END]);

export const PNG_START = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

export function pngChunk(name: string, data: Uint8Array): Uint8Array<ArrayBuffer> {
  const letters = latin1Bytes(name);
  return joinBytes([uint32(data.length), letters, data, uint32(checksum(letters, data))]);
}

/** Big-endian numbers, of which chunks are made. */
export function uint32(...numbers: number[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(4 * numbers.length));
  for (const [index, number] of numbers.entries()) view.setUint32(4 * index, number);
  return new Uint8Array(view.buffer);
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

export function checksum(...parts: Uint8Array[]) {
  let value = 0xffffffff;
  for (const part of parts) {
    for (let at = 0; at < part.length; at++)
      value = (CRC_TABLE[(value ^ (part[at] as number)) & 255] as number) ^ (value >>> 8);
  }
  return ~value >>> 0;
}

export const PNG_END = pngChunk('IEND', new Uint8Array());
