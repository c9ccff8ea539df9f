import { applyMatrix } from '../../geometry/geometry';
import { isVisible } from '../../text/fragmentStyle';
import { buildLines, type FragmentLine } from '../../text/lines/buildLines';
import { isBlank, SPACE_GAP } from '../../text/lines/cells';
import type { FragmentStyle, TextCell, TextFragment } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import type { PdfWord } from './exportPage';
import { isSeen, levelOf, lookOfStyle, slopeOf } from './pageLines';
import type { UprightPage } from './uprightPage';

/** The words of a page in the order of its content. Those that a written space parts are together. */
export function pageWords(runs: readonly TextFragment[], page: UprightPage): PdfWord[] {
  /** Where a space is written between words, a mere gap leads to another cell. */
  const spaced = new Set<unknown>();
  for (const { cells, style } of runs)
    if (cells.some(({ glyph, text }) => glyph && text === ' ')) spaced.add(style.font);
  return buildLines(runs).flatMap(line => [...wordsOfLine(line, page, spaced)]);
}

interface OpenWord {
  word: PdfWord;
  cells: TextCell[];
  style: FragmentStyle;
  /** Written since its last letter. */
  spaces: TextCell[];
  /** Where the pen stands after them. */
  pen: number;
}

function* wordsOfLine(
  { cells, style }: FragmentLine,
  page: UprightPage,
  spaced: ReadonlySet<unknown>,
): Generator<PdfWord> {
  if (slopeOf(style, page.matrix) === undefined) return;
  let open: OpenWord | undefined;
  for (const cell of cells) {
    const { glyph, text } = cell;
    const { style } = cell.run;
    if (!glyph || !isSeen(glyph, style, page.view)) continue;
    const [x] = applyMatrix(page.matrix, glyph.origin);
    const pen = x + Math.max(glyph.advance * page.unit, 0);
    const size = style.fs * page.unit;
    if (text && isBlank(text)) {
      open?.spaces.push(cell);
    } else if (open && open.style === style && open.spaces.length < 2 && x - open.pen < SPACE_GAP * size) {
      open.cells.push(...open.spaces.splice(0), cell);
      open.word.width = Math.max(open.word.width, pen - open.word.x);
    } else {
      if (open) yield close(open);
      const { color, bold } = lookOfStyle(style);
      const y = levelOf(glyph, style, page);
      const word: PdfWord = {
        ...{ text: '', x, y, width: pen - x, height: size },
        ...(color && { color }),
        ...(bold && { bold }),
        ...(!isVisible(style) && { isRead: true }),
      };
      const isAfterSpace = open?.spaces.length === 1 && x - open.pen < SPACE_GAP * size;
      const startsCell = spaced.has(style.font) && !isAfterSpace;
      open = { word: startsCell ? { ...word, startsCell } : word, cells: [cell], style, spaces: [], pen };
    }
    if (open) open.pen = pen;
  }
  if (open) yield close(open);
}

/** A written space may be too narrow to be seen as a gap. */
const close = ({ word, cells, spaces }: OpenWord): PdfWord => ({
  ...word,
  text: asRead(cells).replace(/\s/g, ' ') + (spaces.length ? ' ' : ''),
});
