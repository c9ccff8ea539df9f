import { joinBytes } from '../../shared/joinBytes';
import type { Size } from '../geometry/geometry';
import type { Literal } from '../pdf/objects';
import { type PDFContext, PDFHexString, type PDFRef } from '../pdf/pdflib';
import { inflateUpTo } from '../pdf/streams/inflateUpTo';
import { bytesToNumber, toHex } from '../pdf/strings';
import { colorSpace } from './colorSpace';
import { registerImage } from './imageStream';
import { pngChunks } from './pngChunks';
import { readPng } from './readPng';

interface EmbeddedPng extends Size {
  ref: PDFRef;
  /** Of a pixel, beside its width. */
  pixelHeight: number;
}

/** The colours that a PDF image can have without an image beside it that tells how opaque they are. */
const [GREY, RGB, PALETTE] = [0, 2, 3];
const LARGEST_PROFILE = 4 * 1024 * 1024;

/** The image of a PNG file. Its data stays as it is where a PDF can hold it. Fails with a sentence for a damaged one. */
export async function embedPng(context: PDFContext, bytes: Uint8Array): Promise<EmbeddedPng> {
  const chunks = pngChunks(bytes);
  const [header = new Uint8Array()] = chunks.get('IHDR') ?? [];
  const [width, height] = [bytesToNumber(header, 0, 4), bytesToNumber(header, 4, 8)];
  const [bits = 0, type = 0, , , interlaced] = header.subarray(8);
  const [palette] = chunks.get('PLTE') ?? [];
  const isHeld = [GREY, RGB, palette && PALETTE].includes(type) && !interlaced && !chunks.has('tRNS');
  let ref: PDFRef;
  if (isHeld) {
    const space = await colorSpace(context, type === GREY ? 1 : 3, profileIn(chunks.get('iCCP')?.[0]));
    ref = registerImage(context, { width, height }, joinBytes(chunks.get('IDAT') ?? []), {
      ColorSpace: type === PALETTE && palette ? indexed(space, palette) : space,
      BitsPerComponent: bits,
      Filter: 'FlateDecode',
      // Each row tells how it is predicted, in both formats alike.
      DecodeParms: { Predictor: 15, Colors: type === RGB ? 3 : 1, BitsPerComponent: bits, Columns: width },
    });
  } else {
    ref = await (await readPng(bytes)).embedIntoContext(context);
  }
  return { ref, width, height, pixelHeight: pixelHeight(chunks.get('pHYs')?.[0]) };
}

const indexed = (space: Literal, palette: Uint8Array) =>
  ['Indexed', space, palette.length / 3 - 1, PDFHexString.of(toHex(palette))] as const;

/** A colour profile stands behind its name, and behind how it is compressed. */
function profileIn(chunk: Uint8Array | undefined) {
  try {
    return chunk && inflateUpTo(chunk.subarray(chunk.indexOf(0) + 2), LARGEST_PROFILE);
  } catch {
    return undefined;
  }
}

function pixelHeight(chunk: Uint8Array | undefined) {
  const [across, down] = chunk ? [bytesToNumber(chunk, 0, 4), bytesToNumber(chunk, 4, 8)] : [];
  return across && down ? across / down : 1;
}
