import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import { dominantStyle, sameDirection, styleSignature } from '../fragmentStyle';
import type { FragmentStyle } from '../pageText';
import type { FragmentLine } from './buildLines';
import { glyphEnd, isBlank, lineText } from './cells';
import { beginsAtRight } from './linesAsRead';
import { inkEnd } from './lineWidth';
import { beginsAnew, endsSentence, isLong } from './pageLines';

/** The lines of one paragraph. */
export type BlockLines = BlockOf<FragmentLine>;
type BlockOf<Line> = [Line, ...Line[]];

/** What has to be known of a line. */
export interface PlacedLine {
  origin: Point;
  style: Pick<FragmentStyle, 'u' | 'n' | 'fs'>;
}

/** Joins each line to the block before it where it has the same type and follows at the same distance. */
export const buildBlocks = (lines: readonly FragmentLine[]): BlockLines[] => blocksOf(lines, {});

/** Joins also what is one paragraph only if its text flows on from line to line, as `isHeld` tells. */
export const buildLooseBlocks = (lines: readonly FragmentLine[]): BlockLines[] =>
  blocksOf(lines, { farthest: DOUBLE, goesOnAlike: at => goesOnAlike(...(lines.slice(at - 1, at + 1) as Pair)) });

const blocksOf = (lines: readonly FragmentLine[], loose: Partial<Sides<FragmentLine>>) =>
  joinLines(lines, typeOf, {
    beginOf: line => (beginsAtRight(line) ? inkEnd(line) : line.origin),
    isAligned: at => endTogether(lines, at) || isCentredBelow(...(lines.slice(at - 1, at + 1) as Pair)),
    hangs: at => isBelowText(...(lines.slice(at - 1, at + 1) as Pair)),
    ...loose,
  });

type Pair = [FragmentLine, FragmentLine];

const typeOf = (line: FragmentLine) => styleSignature(dominantStyle(line.cells));

/** From baseline to baseline, in font sizes: lines of a text, and those of one with double spacing. */
const [CLOSE, DOUBLE] = [2.2, 2.7];

/** Whether a line of a loose block belongs to the one before, whose text flows on there or not. */
export function isHeld(before: FragmentLine, line: FragmentLine, step: number, wraps: boolean) {
  const isClose = step < CLOSE * before.style.fs;
  // The rows of a table are as far apart, and a short cell is as full.
  return wraps ? isClose || isLong(before) : isClose && typeOf(before) === typeOf(line);
}

/** A text may begin with a name in bold that fills most of its first line. */
function goesOnAlike(before: FragmentLine, line: FragmentLine) {
  const [last, first] = [before.cells.findLast(cell => cell.glyph), line.cells.find(cell => cell.glyph)];
  return !!last && !!first && styleSignature(last.run.style) === styleSignature(first.run.style);
}

/** In points: as exactly lines begin or end together that are aligned there. */
const ALIGNED = 0.3;
/** Spaces at their ends move lines that are centred. */
const CENTRED = 2;
/** Amounts below each other are aligned too, but each is a cell of its own. */
const WORDS = /\p{L}{3}/u;

/** Of the size of a text, its first line is indented by less. */
const INDENT = 5;

const alongFrom = (a: Point, b: Point, { style: { u } }: FragmentLine) => Math.abs(dot(vectorBetween(a, b), u));

/** Whether a line is aligned on the right, as the one before it. */
function endTogether(lines: readonly FragmentLine[], at: number): boolean {
  const [before, line] = lines.slice(at - 1, at + 1) as [FragmentLine, FragmentLine];
  return (
    alongFrom(inkEnd(before), inkEnd(line), line) < ALIGNED &&
    [before, line].every(({ cells }) => WORDS.test(lineText(cells))) &&
    // Those of a justified text end there too: below a date on the right, the letter is no part of it.
    !beginTogether(before, lines[at - 2]) &&
    !beginTogether(line, lines[at + 1], lines[at + 2])
  );
}

/** In font sizes: a title that is broken is no narrower. */
const TITLE_WIDTH = 15;

/** Whether a shorter line goes on in the middle below another one, as in a title. */
function isCentredBelow(before: FragmentLine, line: FragmentLine): boolean {
  const [text, next] = [lineText(before.cells), lineText(line.cells)];
  const [width, own] = [alongFrom(before.origin, inkEnd(before), line), alongFrom(line.origin, inkEnd(line), line)];
  const indent = dot(vectorBetween(before.origin, line.origin), line.style.u);
  return (
    width > TITLE_WIDTH * line.style.fs &&
    Math.abs(indent - (width - own) / 2) < CENTRED &&
    indent > 0 &&
    WORDS.test(next) &&
    !beginsAnew(next) &&
    !endsSentence(text)
  );
}

/** Of the font size: no space within a text is as wide. */
const WIDE_GAP = 0.9;

/** Whether a line begins where the text of the one before does after its number, as in "12.3    The tenant". */
function isBelowText({ cells, seen, style: { u, fs } }: FragmentLine, line: FragmentLine): boolean {
  let end: Point | undefined;
  return (
    !seen &&
    cells.some(({ glyph, text, run }) => {
      if (!glyph || isBlank(text)) return false;
      const isSetApart = !!end && dot(vectorBetween(end, glyph.origin), u) > WIDE_GAP * fs;
      end = glyphEnd(glyph, run.style);
      return isSetApart && alongFrom(glyph.origin, line.origin, line) < ALIGNED;
    })
  );
}

function beginTogether(line: FragmentLine, next?: FragmentLine, third?: FragmentLine): boolean {
  const indent = next ? alongFrom(line.origin, next.origin, line) : Infinity;
  return indent < ALIGNED || (indent < INDENT * line.style.fs && !!next && !!third && beginTogether(next, third));
}

interface Sides<Line> {
  beginOf(line: Line): Point;
  /** Whether a line ends as the one before. */
  isAligned(rank: number): boolean;
  /** Whether a line begins below the text of the one before, which has a number on its left. */
  hangs(rank: number): boolean;
  /** Whether a line begins in the type in which the one before ends. */
  goesOnAlike(rank: number): boolean;
  /** In font sizes. */
  farthest: number;
}

/** Joins lines of which less is known. `signatureOf` tells the type of one. */
export function joinLines<Line extends PlacedLine>(
  lines: readonly Line[],
  signatureOf: (line: Line) => string,
  known: Partial<Sides<Line>> = {},
) {
  const sides: Sides<Line> = {
    beginOf: ({ origin }) => origin,
    isAligned: () => false,
    hangs: () => false,
    goesOnAlike: () => false,
    farthest: CLOSE,
    ...known,
  };
  const blocks: BlockOf<Line>[] = [];
  let lastSignature: string | undefined;
  for (const [rank, line] of lines.entries()) {
    const block = blocks.at(-1);
    const signature = signatureOf(line);
    const isAlike = signature === lastSignature || (!!block && sides.goesOnAlike(rank));
    const relation = block && isAlike ? relationOf(block, line, rank, sides) : 'apart';
    lastSignature = signature;

    if (block && relation === 'goesOn') block.push(line);
    else if (block && relation === 'begun') blocks.push([block.pop() as Line, line]);
    else blocks.push([line]);
  }
  return blocks;
}

function relationOf<Line extends PlacedLine>(
  block: BlockOf<Line>,
  line: Line,
  rank: number,
  { beginOf, isAligned, hangs, farthest }: Sides<Line>,
) {
  const [first, second] = block;
  const last = block.at(-1) as Line;
  if (!sameDirection(last.style, line.style)) return 'apart';

  const { u, n, fs } = last.style;
  const down = (from: PlacedLine, to: PlacedLine) => -dot(vectorBetween(from.origin, to.origin), n);
  const step = down(last, line);
  const spacing = second ? down(first, second) : step;
  // Measured from the second line, since the first may be indented or hang.
  const indent = dot(vectorBetween(beginOf(second ?? first), beginOf(line)), u);
  if (step < 0.85 * fs) return 'apart';
  if (Math.abs(indent) > 3 * fs && !isAligned(rank)) {
    if (step > farthest * fs || !hangs(rank)) return 'apart';
    return second ? 'begun' : 'goesOn';
  }
  if (step < farthest * fs && Math.abs(step - spacing) < 0.25 * fs) return 'goesOn';
  // Only the line after a text shows that it was set apart from those above.
  return second && step < spacing - 0.25 * fs ? 'begun' : 'apart';
}
