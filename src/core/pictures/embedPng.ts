import { joinBytes } from '../../shared/joinBytes';
import type { Size } from '../document/geometry';
import { t } from '../i18n';
import { unreadable } from '../images/rasterImage';
import { checksum } from '../pdf/joinPng';
import { type PDFContext, PDFHexString, type PDFRef } from '../pdf/pdflib';
import { bytesToNumber, latin1, toHex } from '../pdf/strings';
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
  const [header] = chunks.get('IHDR') ?? [];
  if (!header) throw damaged();
  const [width, height] = [bytesToNumber(header, 0, 4), bytesToNumber(header, 4, 8)];
  const color = colorOf(chunks, header);
  const ref = color
    ? registerImage(context, { width, height }, joinBytes(chunks.get('IDAT') ?? []), {
        ColorSpace: color.space,
        BitsPerComponent: color.bits,
        Filter: 'FlateDecode',
        // Each row tells how it is predicted, in both formats alike.
        DecodeParms: { Predictor: 15, Colors: color.count, BitsPerComponent: color.bits, Columns: width },
      })
    : await (await readPng(bytes)).embedIntoContext(context);
  return { ref, width, height, pixelHeight: pixelHeight(chunks.get('pHYs')?.[0]) };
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

const damaged = () => unreadable('PNG', t('données incomplètes'));

/** By their names. */
function chunksOf(bytes: Uint8Array): ReadonlyMap<string, Uint8Array[]> {
  const chunks = new Map<string, Uint8Array[]>();
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 8 + bytesToNumber(bytes, at, at + 4);
    const name = latin1(bytes.subarray(at + 4, at + 8));
    if (name === 'IEND') return chunks;
    // Viewers mind damage only in what they need: the names of that begin with a capital.
    const isSound = /^[a-z]/.test(name) || checksum(bytes.subarray(at + 4, end)) === bytesToNumber(bytes, end, end + 4);
    if (!isSound) break;
    const sameName = chunks.get(name) ?? [];
    sameName.push(bytes.subarray(at + 8, end));
    chunks.set(name, sameName);
    at = end + 4;
  }
  throw damaged();
}
