import { openPdf } from '../pdf/openPdf';
import type { PDFPage } from '../pdf/pdflib';

/** The pages of a file whose text is to be read. One that only the rendering engine can read has none. */
export async function pagesOfFile(file: Blob, password: string | undefined): Promise<readonly PDFPage[]> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return openPdf(bytes, password).then(
    doc => doc.getPages(),
    () => [],
  );
}
