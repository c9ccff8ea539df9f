import { joinBytes } from '../../shared/joinBytes';
import type { Size } from '../document/geometry';
import { type PDFContext, PDFHexString, type PDFRef } from '../pdf/pdflib';
import { checksum } from '../pdf/joinPng';
import { bytesToNumber, latin1, standsAt, toHex } from '../pdf/strings';
import { registerImage } from './imageStream';
import { readPng } from './readPng';

interface EmbeddedPng extends Size {
  ref: PDFRef;
  /** Of a pixel, beside its width. */
  pixelHeight: number;
}

/** The image of a PNG file. Its data stays as it is where a PDF can hold it. Fails with a sentence for a damaged one. */
export async function embedPng(context: PDFContext, bytes: Uint8Array): Promise<EmbeddedPng> {
  const chunks = chunksOf(bytes);
  const [header = new Uint8Array()] = chunks?.get('IHDR') ?? [];
  const [width, height] = [bytesToNumber(header, 0, 4), bytesToNumber(header, 4, 8)];
  const color = chunks && colorOf(chunks, header);
  const ref = color
    ? registerImage(context, { width, height }, joinBytes(chunks.get('IDAT') ?? []), {
        ColorSpace: color.space,
        BitsPerComponent: color.bits,
        Filter: 'FlateDecode',
        // Each row tells how it is predicted, in both formats alike.
        DecodeParms: { Predictor: 15, Colors: color.count, BitsPerComponent: color.bits, Columns: width },
      })
    : await (await readPng(bytes)).embedIntoContext(context);
  return { ref, width, height, pixelHeight: pixelHeight(chunks?.get('pHYs')?.[0]) };
}

/** What a PDF can tell of the colours. It holds no interlaced rows, and how opaque a pixel is only in an image of its own. */
function colorOf(chunks: ReadonlyMap<string, Uint8Array[]>, header: Uint8Array) {
  const [bits = 0, type, , , interlaced] = header.subarray(8);
  if (interlaced || chunks.has('tRNS')) return undefined;
  if (type === 0) return { bits, count: 1, space: 'DeviceGray' };
  if (type === 2) return { bits, count: 3, space: 'DeviceRGB' };
  const [palette] = chunks.get('PLTE') ?? [];
  if (type !== 3 || !palette) return undefined;
  return { bits, count: 1, space: ['Indexed', 'DeviceRGB', palette.length / 3 - 1, PDFHexString.of(toHex(palette))] };
}

function pixelHeight(chunk: Uint8Array | undefined) {
  const [across, down] = chunk ? [bytesToNumber(chunk, 0, 4), bytesToNumber(chunk, 4, 8)] : [];
  return across && down ? across / down : 1;
}

/** By their names. Nothing for a file that is cut off or damaged. */
function chunksOf(bytes: Uint8Array): Map<string, Uint8Array[]> | undefined {
  const chunks = new Map<string, Uint8Array[]>();
  if (!standsAt(bytes, '\x89PNG\r\n\x1a\n', 0)) return undefined;
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 8 + bytesToNumber(bytes, at, at + 4);
    const name = latin1(bytes.subarray(at + 4, at + 8));
    if (end + 4 > bytes.length || checksum(bytes.subarray(at + 4, end)) !== bytesToNumber(bytes, end, end + 4)) {
      return undefined;
    }
    if (name === 'IEND') return chunks;
    chunks.set(name, [...(chunks.get(name) ?? []), bytes.subarray(at + 8, end)]);
    at = end + 4;
  }
  return undefined;
}
