import { groupBy } from '../../../shared/groupBy';
import type { PdfWord } from '../../exports/pages/exportPage';
import {
  applyLinear,
  applyMatrix,
  dot,
  IDENTITY,
  isInRect,
  type Matrix,
  moveAlong,
  moveRect,
  type Point,
  type Rect,
  vectorBetween,
} from '../../geometry/geometry';
import { isParted } from '../hyphens/partedWords';
import { buildLines, type FragmentLine } from '../lines/buildLines';
import { glyphEnd, lineText } from '../lines/cells';
import { lookOf, type TextLook } from '../lines/flow';
import { inkEnd } from '../lines/lineWidth';
import { pageParagraphs } from '../lines/pageParagraphs';
import type { FragmentStyle, PageText, TextCell } from '../pageText';

/** The cosine of the slant from which on a text is no cell of a table. */
const UPRIGHT = 0.999;

interface LineWord {
  /** In the text of its line. */
  start: number;
  end: number;
  from: Point;
  to: Point;
  style: FragmentStyle;
  letters: readonly Placed[];
}

type Placed = TextCell & Required<Pick<TextCell, 'glyph'>>;

function wordsOf(line: FragmentLine): LineWord[] {
  const units: (TextCell | undefined)[] = [];
  for (const cell of line.cells) for (let unit = 0; unit < cell.text.length; unit++) units.push(cell);
  return Array.from(lineText(line.cells).matchAll(/\S+/g), ({ 0: { length }, index: start }) => {
    const letters = units
      .slice(start, start + length)
      .flatMap(cell => (cell?.glyph ? { ...cell, glyph: cell.glyph } : []));
    const ends = [letters[0], letters.at(-1)] as const;
    // Arabic and Hebrew words end on the left.
    const isTurned = !!line.seen && !!ends[0] && !!ends[1] && isAhead(ends[1], ends[0], line);
    const [first, last] = isTurned ? ends.toReversed() : ends;
    const from = first?.glyph.origin ?? line.origin;
    const { style } = first?.run ?? line;
    return { start, end: start + length, style, from, to: last ? glyphEnd(last.glyph, last.run.style) : from, letters };
  });
}

const isAhead = ({ glyph: a }: Placed, { glyph: b }: Placed, { style: { u } }: FragmentLine) =>
  dot(vectorBetween(a.origin, b.origin), u) > 0;

/** A word with the look of its first letter. */
export interface PrintedWord extends PdfWord {
  look?: TextLook;
  /** Where it was not written at once: the texts of two cells may touch each other. */
  parts?: readonly Omit<PrintedWord, 'parts'>[];
}

/** What was written at once of a word that runs to the right. */
const partsOf = ({ letters }: LineWord, turn: Matrix) =>
  [...groupBy(letters, ({ run }) => run)].map(([{ style }, own]) => {
    const [first, last] = [own[0], own.at(-1)] as [Placed, Placed];
    const { origin, place } = first.glyph;
    const [x, y] = [applyMatrix(turn, origin)[0], applyMatrix(turn, place)[1]];
    const width = dot(vectorBetween(origin, glyphEnd(last.glyph, style)), style.u);
    const text = own.map(({ text }) => text).join('');
    return { text, x, y, width, height: style.fs, look: lookOf(style) };
  });

/** A word belongs to the zone that has its middle, a third of its size above the baseline. Slanted ones stay as printed. */
const isWordIn = ({ from, to }: LineWord, { style: { u, n, fs } }: FragmentLine, zone: Rect, turn = IDENTITY) =>
  applyLinear(turn, u)[0] >= UPRIGHT &&
  isInRect(moveAlong([(from[0] + to[0]) / 2, (from[1] + to[1]) / 2], n, fs / 3), zone);

/**
 * The words of a zone whose text runs to the right, once the page is turned: they have the places that they have then. A
 * cell of a table may begin where a line does.
 */
export const wordsInZone = ({ runs }: PageText, zone: Rect, turn = IDENTITY): PrintedWord[] =>
  buildLines(runs).flatMap(line => {
    const { u, fs } = line.style;
    const text = lineText(line.cells);
    return wordsOf(line).flatMap((word, index) => {
      const { start, end, from, to } = word;
      if (!isWordIn(word, line, zone, turn)) return [];
      const width = dot(vectorBetween(from, to), u);
      const [x, y] = applyMatrix(turn, from);
      const place = { x, y, width, height: fs, look: lookOf(word.style) };
      const parts = partsOf(word, turn);
      return {
        text: text.slice(start, end),
        ...place,
        ...(index === 0 && { startsCell: true }),
        ...(parts.length > 1 && { parts }),
      };
    });
  });

export interface ZoneCuts {
  /** Of the paragraph. */
  key: string;
  /** What takes the place of parts of its `flowText`, from its end to its beginning. */
  cuts: { start: number; end: number; text: string }[];
}

/** When a font has no space of its own, as a share of its size. */
const USUAL_SPACE = 0.27;

function spaceIn({ cells, style: { fs } }: FragmentLine) {
  const space = cells.find(({ text, glyph }) => glyph && text === ' ')?.glyph;
  return space && space.advance > 0 ? space.advance : USUAL_SPACE * fs;
}

/**
 * Takes the words of a zone out of the paragraphs that have some there. What stays of them stays in its place. `moves`
 * tells which paragraphs stand elsewhere than in the file, by their keys.
 */
export function cutZone(page: PageText, zone: Rect, moves: Readonly<Record<string, Point>> = {}): ZoneCuts[] {
  return pageParagraphs(page).flatMap(({ lines: block, flow }) => {
    const key = block[0]?.runs[0].key ?? '';
    const [dx, dy] = moves[key] ?? [0, 0];
    const area = moveRect(zone, [-dx, -dy]);
    const words = block.map(line => wordsOf(line).map(word => ({ ...word, isGone: isWordIn(word, line, area) })));
    const isCut = words.map(line => line.some(({ isGone }) => isGone));
    if (!isCut.includes(true)) return [];
    const { starts, text } = flow;
    if (words.flat().every(({ isGone }) => isGone)) return { key, cuts: [{ start: 0, end: text.length, text: '' }] };

    const cuts = block.flatMap((line, index) => {
      const start = starts[index] ?? 0;
      const next = starts[index + 1] ?? text.length;
      const printed = lineText(line.cells);
      const end = Math.min(start + printed.length, next);
      const found = gapsIn(line, words[index] ?? []).map(gap => ({
        start: Math.min(start + gap.start, end),
        end: Math.min(start + gap.end, end),
        text: gap.text,
      }));
      const isLast = index === block.length - 1;
      if (isLast || text.slice(end, next) === '\n' || !(isCut[index] || isCut[index + 1])) return found;
      // A word that was divided here stays so, unless its beginning is gone.
      const isDivided = isParted(printed, text, start) && !words[index]?.at(-1)?.isGone;
      return [...found, { start: end, end: next, text: isDivided ? '-\n' : '\n' }];
    });
    return { key, cuts: cuts.reverse() };
  });
}

/** The stretches of a line without the words that go. Spaces keep what follows where it is. */
function gapsIn(line: FragmentLine, words: readonly (LineWord & { isGone: boolean })[]) {
  const gaps: { start: number; end: number; text: string }[] = [];
  let [last, pen] = [0, line.fromRight ? inkEnd(line) : line.origin];
  let isOpen = false;
  for (const { start, end, from, to, isGone } of words) {
    if (isGone) isOpen = true;
    else {
      const width = dot(line.fromRight ? vectorBetween(to, pen) : vectorBetween(pen, from), line.style.u);
      if (isOpen)
        gaps.push({ start: last, end: start, text: ' '.repeat(Math.max(1, Math.round(width / spaceIn(line)))) });
      [last, pen, isOpen] = [end, line.fromRight ? from : to, false];
    }
  }
  return isOpen ? [...gaps, { start: last, end: lineText(line.cells).length, text: '' }] : gaps;
}
