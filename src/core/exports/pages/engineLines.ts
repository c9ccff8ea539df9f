// Where we can't read the text of a page, and the rendering engine can.
import { multiplyMatrices } from '../../geometry/geometry';
import { isGarbled } from '../../ocr/words/isGarbled';
import type { PDFPage } from '../../pdf/pdflib';
import type { TextFragment } from '../../text/textFragments';
import { linesOf } from './pageLines';
import { uprightPage } from './uprightPage';

export function engineLines(page: PDFPage, fragments: readonly TextFragment[]) {
  const readable = fragments.filter(({ str }) => str.trim() && !isGarbled(str));
  const upright = uprightPage(
    page,
    readable.map(({ str, transform: [a, b] }) => ({ direction: [a, b], glyphs: str.length })),
  );
  const stretches = readable.flatMap(({ str, transform, width, height }) => {
    const [a, b, c, d, x, y] = multiplyMatrices(transform, upright.matrix);
    if (a <= 0 || Math.abs(b) > 0.01 || Math.abs(c) > 0.01) return [];
    const [length, size] = [width * upright.unit, Math.abs(d) || height * upright.unit || 10];
    return { text: str, x, y, size, width: length || 0.5 * a * str.length, glyphs: str.length };
  });
  return { upright, lines: linesOf(stretches) };
}
