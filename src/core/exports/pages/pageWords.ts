import { isVisible } from '../../text/fragmentStyle';
import { buildLines, type FragmentLine } from '../../text/lines/buildLines';
import { isBlank, SPACE_GAP } from '../../text/lines/cells';
import type { FragmentStyle, TextCell, TextFragment } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import type { PdfWord } from './exportPage';
import { isSeen, levelOf, lookOfStyle, riseOf, slopeOf, startOf } from './pageLines';
import type { UprightPage } from './uprightPage';

/**
 * The words of a page in the order of its content. Those that a written space parts are together, but for recognised ones,
 * between which a space of any width is written, and for those of a typewriter.
 */
export function pageWords(runs: readonly TextFragment[], page: UprightPage): PdfWord[] {
  /** Where a space is written between words, a mere gap leads to another cell. */
  const spaced = new Set<unknown>();
  for (const { cells, style } of runs)
    if (cells.some(({ glyph, text }) => glyph && text && isBlank(text))) spaced.add(wholeFont(style));
  const lines = buildLines(runs).map(line => [...wordsOfLine(line, page, spaced)]);
  return withTypedCells(withTypedFigures(withReadCells(lines))).flat();
}

/** Browsers cut a font whose letters they draw into several: the space is in one of them alone. */
const wholeFont = ({ font }: FragmentStyle) => (font.type3 ? `drawn ${font.baseFont}` : font);

/** As many of a page's spaces as stand between the words of a text, and how much wider those between two cells are. */
const [USUAL, WIDER] = [0.25, 1.5];

/** Where it ends, an amount does. */
const UNIT = /[€%]\s*$/;

/** A gap between recognised words may lead to another cell when it is wider than those of the text, or parts two amounts. */
function withReadCells(lines: readonly PdfWord[][]): PdfWord[][] {
  const gapBefore = (word: PdfWord, last?: PdfWord) =>
    last?.isRead && word.isRead ? (word.x - last.x - last.width) / word.height : 0;
  const gaps = lines.flatMap(line => line.slice(1).map((word, at) => gapBefore(word, line[at])));
  const sorted = gaps.filter(gap => gap > 0).sort((a, b) => a - b);
  const usual = sorted[Math.floor(sorted.length * USUAL)] ?? 0;
  return lines.map(line =>
    line.map((word, at) => {
      const last = line[at - 1];
      const gap = gapBefore(word, last);
      const isNext = gap > 0 && UNIT.test(last?.text ?? '') && /^[-−]?\d/.test(word.text);
      return isNext || gap > WIDER * usual ? { ...word, startsCell: true } : word;
    }),
  );
}

/** In text sizes: as far, two words begin at one place. */
const ALIGNED = 0.2;
/** So many lines have to begin a word there, and of those between them one in ten may write across. */
const [LEAST_ALIGNED, ACROSS] = [4, 0.1];

/**
 * A single space of a typewriter may part two columns. Then the second one begins at the same place on nearly all lines, and on
 * some, more room leads there.
 */
function withTypedCells(lines: readonly PdfWord[][]): PdfWord[][] {
  const isAt = (word: PdfWord, start: PdfWord) => Math.abs(word.x - start.x) < ALIGNED * start.height;
  const begins = (line: readonly PdfWord[] | undefined, start: PdfWord) =>
    !!line?.some((word, at) => at > 0 && isAt(word, start));
  const isAcross = ({ x, width }: PdfWord, start: PdfWord) =>
    x < start.x - ALIGNED * start.height && x + width > start.x;

  const starts: PdfWord[] = [];
  for (const word of lines.flatMap(line => line.slice(1)))
    if (word.startsCell && !word.isRead && !starts.some(start => isAt(word, start))) starts.push(word);
  const columns = starts.filter(start => {
    const aligned = lines.map(line => begins(line, start));
    const between = lines.slice(aligned.indexOf(true), aligned.lastIndexOf(true));
    const count = aligned.filter(Boolean).length;
    const across = between.filter(line => line.some(word => isAcross(word, start))).length;
    return count >= LEAST_ALIGNED && across <= ACROSS * count;
  });
  if (!columns.length) return [...lines];
  return lines.map((line, row) =>
    line.map((word, at) => {
      const isNext = (start: PdfWord) => isAt(word, start) && begins(lines[row - 1], start);
      const mayStart = at && !word.startsCell && !word.isRead && !isGrouped(line[at - 1], word);
      return mayStart && columns.some(isNext) ? { ...word, startsCell: true } : word;
    }),
  );
}

const FIGURE = /^\d+(?:,\d+)?\s*$/;
/** A sum may reach into the column of quantities, where it has none. */
const SUM = /total|somme|solde|report|payer|summe|gesamt|übertrag|suma|saldo/i;

/**
 * Where a column of a typewriter's figures ends, as those show that more room follows, a single space ends it too: "20 882,94"
 * below "5   4,20" is a quantity and its price.
 */
function withTypedFigures(lines: readonly PdfWord[][]): PdfWord[][] {
  const endOf = ({ x, width }: PdfWord) => x + width;
  const ends = lines.flatMap(line =>
    line.flatMap((word, at) =>
      !word.isRead && FIGURE.test(word.text) && line[at + 1]?.startsCell
        ? [{ end: endOf(word), isLong: isGrouped(line[at - 1], word) }]
        : [],
    ),
  );
  const endsAt = (word: PdfWord) => ends.filter(({ end }) => Math.abs(end - endOf(word)) < ALIGNED * word.height);
  return lines.map(line => {
    const isSum = line.some(({ text }) => SUM.test(text));
    return line.map((word, at) => {
      const last = line[at - 1];
      if (!last || word.startsCell || word.isRead || !/^\d/.test(word.text) || !FIGURE.test(last.text)) return word;
      const column = endsAt(last);
      const hasThousands = 2 * column.filter(({ isLong }) => isLong).length > column.length;
      const isOneSum = isSum && isGrouped(last, word) && !(hasThousands && isGrouped(line[at - 2], last));
      return column.length >= LEAST_ALIGNED && !isOneSum ? { ...word, startsCell: true } : word;
    });
  });
}

/** "234,56" below "834,56" is a part of "1 234,56". */
const isGrouped = (last: PdfWord | undefined, { text }: PdfWord) =>
  /(?:^|[^\d.,])\d{1,3}\s*$/.test(last?.text ?? '') && /^\d{3}(?!\d)/.test(text);

interface OpenWord {
  word: PdfWord;
  cells: TextCell[];
  style: FragmentStyle;
  /** Written since its last letter. */
  spaces: TextCell[];
  /** Where the pen stands after them. */
  pen: number;
}

/** In text sizes. The spaces of other fonts are narrower than most letters. */
const TYPED_SPACE = 0.5;

function isTyped({ cells, spaces: [space], style: { fs } }: OpenWord) {
  const [width, letter] = [space?.glyph?.advance ?? 0, cells.at(-1)?.glyph?.advance ?? 0];
  return width >= TYPED_SPACE * fs && Math.abs(width - letter) < 0.01 * fs;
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
    const [x] = startOf(glyph, style, page);
    const pen = x + Math.max((glyph.advance + style.apart) * page.unit, 0);
    const size = style.fs * page.unit;
    if (text && isBlank(text)) {
      open?.spaces.push(cell);
    } else if (
      open &&
      open.style === style &&
      !open.spaces[isVisible(style) && !isTyped(open) ? 1 : 0] &&
      x - open.pen < SPACE_GAP * size
    ) {
      open.cells.push(...open.spaces.splice(0), cell);
      open.word.width = Math.max(open.word.width, pen - open.word.x);
    } else {
      if (open) yield close(open);
      const { color, bold } = lookOfStyle(style);
      const [y, rise] = [levelOf(glyph, style, page), riseOf(glyph, style, page)];
      const word: PdfWord = {
        ...{ text: '', x, y, width: pen - x, height: size },
        ...(rise && { rise }),
        ...(color && { color }),
        ...(bold && { bold }),
        ...(!isVisible(style) && { isRead: true }),
      };
      const goesOn = open && open.spaces.length < 2 && x - open.pen < SPACE_GAP * size;
      const startsCell = spaced.has(wholeFont(style)) && !goesOn;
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
