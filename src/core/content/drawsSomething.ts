import type { PDFPage } from '../pdf/pdflib';
import { pageContentBytes } from './pageContent';
import { parseContent } from './parseContent';
import { PAINTING } from './paths';

const OTHERS = ['Do', 'BI', 'sh', 'Tj', 'TJ', "'", '"'];
/** Longer content draws something. */
const LONGEST_CONTENT = 1 << 16;

/** Whether a page is more than an empty sheet. Scans are, and letters that were made into drawings. */
export function drawsSomething(page: PDFPage): boolean {
  const data = pageContentBytes(page, undefined, () => {});
  if (data.length > LONGEST_CONTENT) return true;
  return parseContent(data).some(({ op }) => {
    const { fill, strokes } = PAINTING.get(op) ?? {};
    return fill || strokes || OTHERS.includes(op);
  });
}
