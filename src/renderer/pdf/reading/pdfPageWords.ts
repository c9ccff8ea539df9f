import type { PdfWord } from '../../../core/exports/pages/exportPage';
import { type EngineDocument, enginePage } from '../opening/engine';

/** Texts on a slant or mirrored are no cells of a table. */
const SLANT = 0.01;
const USUAL_SIZE = 10;

/** The words of a page as its file has them, in page space and without their looks: `wordGrid` makes a table of them. */
export async function pdfPageWords(pdf: EngineDocument, pageIndex: number): Promise<PdfWord[]> {
  const { items } = await (await enginePage(pdf, pageIndex)).getTextContent();
  return items.flatMap(item => {
    if (!('str' in item) || !item.str.trim()) return [];
    const [a, b, c, d, x, y] = item.transform as [number, number, number, number, number, number];
    if (Math.abs(b) > SLANT || Math.abs(c) > SLANT || a <= 0) return [];
    const character = item.width ? item.width / item.str.length : a / 2;
    return Array.from(item.str.matchAll(/\S+(?: \S+)*/g), ({ 0: text, index }) => ({
      text,
      x: x + index * character,
      y,
      width: text.length * character,
      height: Math.abs(d) || item.height || USUAL_SIZE,
    }));
  });
}
