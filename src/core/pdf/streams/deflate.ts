import { zlibSync } from 'fflate';
import { joinBytes } from '../../../shared/joinBytes';
import { type PDFContext, PDFRawStream } from '../pdflib';
import { latin1Bytes } from '../strings';

export type Packer = (data: Uint8Array<ArrayBuffer>) => Promise<Uint8Array>;

let packer: Packer = packHere;

/** Something else packs from now on, such as other threads. */
export function setPacker(other: Packer) {
  packer = other;
}

/** As /FlateDecode wants it. */
export const deflate: Packer = data => packer(data);

/** Shorter data is packed by a script before the browser's own packer has started, which then takes a third of the time. */
const SOON_PACKED = 12_288;

export async function packHere(data: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  return data.length < SOON_PACKED ? zlibSync(data) : passed(data, new CompressionStream('deflate'));
}

/** Zlib data that is whole. Throws for all other, and beyond the limit. */
export const inflateWhole = (data: Uint8Array<ArrayBuffer>, maxBytes: number) =>
  passed(data, new DecompressionStream('deflate'), maxBytes);

async function passed(
  data: Uint8Array<ArrayBuffer>,
  { writable, readable }: CompressionStream | DecompressionStream,
  maxBytes = Infinity,
): Promise<Uint8Array<ArrayBuffer>> {
  const writer = writable.getWriter();
  const written = Promise.all([writer.write(data), writer.close()]);
  // Writing fails with the loop, which tells why.
  written.catch(() => undefined);
  const parts: Uint8Array[] = [];
  let length = 0;
  for await (const part of readable) {
    parts.push(part);
    length += part.length;
    if (length > maxBytes) throw new Error('the data is too long');
  }
  await written;
  return joinBytes(parts);
}

/** To compress the few operators of a sheet takes longer than all else that is done for it. */
const SHORT = 1000;

/** Content of PDF operators. */
export async function contentStream(context: PDFContext, operators: readonly string[]): Promise<PDFRawStream> {
  const data = latin1Bytes(operators.join('\n'));
  return data.length < SHORT
    ? PDFRawStream.of(context.obj({}), data)
    : PDFRawStream.of(context.obj({ Filter: 'FlateDecode' }), await deflate(data));
}
