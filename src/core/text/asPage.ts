import { dictAt, setEntries } from '../pdf/objects';
import { type PDFDict, PDFPage, PDFPageLeaf, type PDFStream } from '../pdf/pdflib';

/** A page that shows a form, a pattern or a mask alone, to be read like any other. It belongs to no document. */
export function asPage({ doc, ref }: PDFPage, drawn: PDFStream, around?: PDFDict): PDFPage {
  const node = PDFPageLeaf.fromMapWithContext(new Map(), doc.context);
  setEntries(node, { Contents: drawn, Resources: dictAt(drawn.dict, 'Resources') ?? around });
  return PDFPage.of(node, ref, doc);
}
