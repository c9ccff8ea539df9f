import { type PDFContext, PDFRawStream, type PDFRef } from '../../pdf/pdflib';
import { deflate } from '../../pdf/streams/deflate';

export async function embedProfile(context: PDFContext, bytes: Uint8Array, components: number): Promise<PDFRef> {
  const entries = context.obj({ N: components, Filter: 'FlateDecode' });
  return context.register(PDFRawStream.of(entries, await deflate(new Uint8Array(bytes))));
}
