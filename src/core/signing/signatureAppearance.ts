import { formatName, operator } from '../content/writeContent';
import type { Rect } from '../document/geometry';
import { visualSize } from '../document/viewGeometry';
import { contentStream } from '../pdf/deflate';
import { setEntries } from '../pdf/objects';
import type { PDFPage, PDFRef } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import type { SignatureLookRequest } from './request';

/** What there is to show of a signature. */
export interface SignatureLines {
  name: string;
  email: string;
  date: Date;
  reason: string;
  location: string;
}

/** What a visible signature shows, as a drawing of the document that reads upright on its page. */
export async function signatureAppearance(
  page: PDFPage,
  rect: Rect,
  lines: SignatureLines,
  _image: Uint8Array | undefined,
  _look: SignatureLookRequest | undefined,
): Promise<PDFRef> {
  const { context } = page.doc;
  const { width, height } = visualSize(rect, page.getRotation().angle);
  const font = page.doc.embedStandardFont('Helvetica' as Parameters<typeof page.doc.embedStandardFont>[0]);
  const stream = await contentStream(context, [
    `BT ${formatName('F1')} ${operator('Tf', 8)} ${operator('Td', 4, height / 2)}`,
    `${textString(lines.name)} Tj ET`,
  ]);
  setEntries(stream.dict, {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, width, height],
    Resources: { Font: { F1: font.ref } },
  });
  return context.register(stream);
}
