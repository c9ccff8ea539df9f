import { wordsInstead } from '../../../core/ocr/words/wordsInstead';
import { deleteEntries } from '../../../core/pdf/objects';
import { openPdf } from '../../../core/pdf/openPdf';
import { savePdf } from '../../../core/pdf/savePdf';
import type { OcrWord } from '../../../core/text/ocrWord';
import { drawContent } from '../drawing/drawContent';
import { encodeCanvas } from '../pictures/canvas';
import type { ExportSource } from './exportSource';

const PICTURE = { dpi: 200, maxPixels: 60_000_000 };
const QUALITY = 0.85;

/** The PDF with these words for all text of its pages. */
export async function withWordsInstead(
  { file, password, pdf, onProgress }: ExportSource,
  words: readonly (readonly OcrWord[])[],
): Promise<{ bytes: Uint8Array }> {
  const doc = await openPdf(new Uint8Array(await file.arrayBuffer()), password);
  const pages = doc.getPages();
  for (const [pageIndex, page] of pages.entries()) {
    onProgress(pageIndex, pages.length);
    await wordsInstead(page, words[pageIndex] ?? [], async () => {
      const canvas = new OffscreenCanvas(1, 1);
      await drawContent(await pdf(), { ...PICTURE, canvas, pageIndex, box: undefined, layers: new Map() });
      return encodeCanvas(canvas, 'image/jpeg', QUALITY);
    });
  }
  // The tags tell the old text too.
  deleteEntries(doc.catalog, 'StructTreeRoot', 'MarkInfo');
  return { bytes: await savePdf(doc) };
}
