import { type PDFContext, PDFRawStream, type PDFRef } from '../pdf/pdflib';
import { deflate } from '../pdf/streams/deflate';

/** How much new content may wait. */
const MOST_BYTES = 32 * 1024 * 1024;

export type PackLater = ReturnType<typeof packLater>;

/** New content is packed beside the program while the next is made, and can be read without unpacking until `finish`. */
export function packLater(context: PDFContext) {
  let waiting: { ref: PDFRef; packed: Promise<Uint8Array> }[] = [];
  let bytes = 0;

  async function finish() {
    for (const { ref, packed } of waiting)
      context.assign(ref, PDFRawStream.of(context.obj({ Filter: 'FlateDecode' }), await packed));
    [waiting, bytes] = [[], 0];
  }

  return {
    async add(data: Uint8Array<ArrayBuffer>): Promise<PDFRef> {
      if (bytes > MOST_BYTES) await finish();
      bytes += data.length;
      const ref = context.register(PDFRawStream.of(context.obj({}), data));
      const packed = deflate(data);
      // A failure is told by `finish`.
      packed.catch(() => undefined);
      waiting.push({ ref, packed });
      return ref;
    },
    finish,
  };
}
