import type { PdfWord } from '../pages/exportPage';
import { edgeShape, repeatedEdges } from '../pages/repeatedEdges';
import { type MarginPart, numberedText } from '../structure/pageNumbers';
import { groupLines } from './wordLines';

/** What is printed above and below a sheet, in the codes of Excel. */
export interface SheetEdges {
  header?: string;
  footer?: string;
}

export interface WithoutEdges {
  edges: SheetEdges;
  /** The words of each page that are left. */
  words: PdfWord[][];
}

/**
 * Takes out the first and last lines that the pages repeat. One whose numbers no header could show, such as a balance,
 * stays where it is.
 */
export function splitRepeatedEdges(pages: readonly (readonly PdfWord[])[]): WithoutEdges {
  const lines = pages.map(groupLines);
  const texts = lines.map(lines => lines.map(line => line.map(({ text }) => text).join(' ')));
  const shapes = repeatedEdges(texts);
  const edges: SheetEdges = {};
  for (const [edge, at] of [
    ['footer', -1],
    ['header', 0],
  ] as const) {
    const found = texts.flatMap((texts, page) => {
      const text = texts.at(at);
      const isThere = text !== undefined && edgeShape(text) === shapes[edge] && (at === 0 || texts.length > 1);
      return isThere ? [{ page, text }] : [];
    });
    if (!found.length) continue;
    const { parts, fits } = numberedText(found, pages.length);
    const fitting = found.filter(fits);
    if (fitting.length * 2 <= found.length) continue;
    edges[edge] = edgeCode(parts);
    for (const { page } of fitting) lines[page]?.splice(at, 1);
  }
  return { edges, words: lines.map(lines => lines.flat()) };
}

/** Excel repairs a workbook that has more in one of them. */
const LONGEST = 255;
const FIELDS = { page: '&P', pages: '&N' } as const;

/** Centred. */
export function edgeCode(parts: readonly MarginPart[]): string {
  let code = '&C';
  for (const part of parts) {
    const pieces =
      typeof part === 'string' ? Array.from(part, letter => (letter === '&' ? '&&' : letter)) : [FIELDS[part.field]];
    // "&P-2" would be the number of the page before the last.
    if (code.endsWith('&P') && /^[-+]/.test(pieces[0] ?? '')) pieces.unshift(' ');
    for (const piece of pieces) {
      if (code.length + piece.length > LONGEST) return code;
      code += piece;
    }
  }
  return code;
}
