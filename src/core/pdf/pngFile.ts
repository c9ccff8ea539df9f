import { zlibSync } from 'fflate';
import { joinBytes } from '../../shared/joinBytes';
import { joinPng, uint32 } from './joinPng';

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
  const header = joinBytes([uint32(width, height), new Uint8Array([8, COLOR_TYPES[pixelBytes] as number, 0, 0, 0])]);
  // Packed lightly: such a file is soon shown and taken apart again.
  return joinPng({ IHDR: header, IDAT: zlibSync(rows, { level: 1 }) });
}
