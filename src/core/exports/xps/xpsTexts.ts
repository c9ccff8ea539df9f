import { dot, isInRect, type Matrix, moveAlong, multiplyMatrices, vectorBetween } from '../../geometry/geometry';
import { uprightFrame, visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { buildLines } from '../../text/lines/buildLines';
import { isBlank, lineText } from '../../text/lines/cells';
import type { PlacedGlyph, TextCell } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import { salvagePageText } from '../../text/readPageText';
import { exportedRuns } from '../pages/pageLines';

/** In an inch; from the top of the page down. */
export const XPS_UNITS = 96;
/** In text sizes. */
const SPACE = 0.25;

/** A word of a page, with the space behind it. */
export interface XpsText {
  text: string;
  /** From text whose size is 1 to the XPS page. */
  matrix: Matrix;
  /** In its text size. */
  width: number;
}

/** The words that are seen on a page, and the recognised ones of a scan. */
export function xpsTexts(page: PDFPage): XpsText[] {
  const view = visibleBox(page);
  const { matrix, height } = uprightFrame(page);
  const scale = XPS_UNITS / 72;
  const toXps = multiplyMatrices(matrix, [scale, 0, 0, -scale, 0, height * scale]);
  const isSeen = ({ glyph, run }: TextCell) =>
    !glyph || isInRect(moveAlong(glyph.place, run.style.u, glyph.width / 2), view);

  return buildLines(exportedRuns(salvagePageText(page), page)).flatMap(line => {
    return wordsOf(line.cells.filter(isSeen)).flatMap(cells => {
      const [first, last] = [cells.find(hasGlyph), cells.findLast(hasGlyph)];
      if (!first || !last) return [];
      const { u, n, fs } = first.run.style;
      const [x, y] = first.glyph.place;
      const toPage: Matrix = [u[0] * fs, u[1] * fs, n[0] * fs, n[1] * fs, x, y];
      // A wide space or a tab would spread the letters.
      const end = moveAlong(last.glyph.origin, last.run.style.u, last.glyph.width);
      const length = dot(vectorBetween(first.glyph.origin, end), u) / fs;
      // Only a gap stands for the last space, and may be wider.
      const width = cells.at(-1) === last ? length : length + SPACE;
      return { text: asRead(cells).replaceAll('\t', ' '), matrix: multiplyMatrices(toPage, toXps), width };
    });
  });
}

type GlyphCell = TextCell & { glyph: PlacedGlyph };
const hasGlyph = (cell: TextCell): cell is GlyphCell => cell.glyph !== undefined;

/** Each with the spaces behind it: as long as a word, a text in another font stays over the letters that it stands for. */
function wordsOf(cells: readonly TextCell[]): TextCell[][] {
  // What is read from the right keeps its order only as a whole.
  if (asRead(cells) !== lineText(cells)) return [[...cells]];
  const words: TextCell[][] = [];
  let isEnded = true;
  for (const cell of cells) {
    const isSpace = cell.text !== '' && isBlank(cell.text);
    if (isEnded && !isSpace) words.push([]);
    isEnded = isSpace;
    words.at(-1)?.push(cell);
  }
  return words;
}
