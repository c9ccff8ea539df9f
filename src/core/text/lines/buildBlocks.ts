import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import { dominantStyle, sameDirection, styleSignature } from '../fragmentStyle';
import type { FragmentStyle } from '../pageText';
import type { FragmentLine } from './buildLines';
import { lineText } from './cells';
import { beginsAtRight } from './linesAsRead';
import { inkEnd } from './lineWidth';

/** The lines of one paragraph. */
export type BlockLines = BlockOf<FragmentLine>;
type BlockOf<Line> = [Line, ...Line[]];

/** What has to be known of a line. */
export interface PlacedLine {
  origin: Point;
  style: Pick<FragmentStyle, 'u' | 'n' | 'fs'>;
}

/** Joins each line to the block before it where it has the same type and follows at the same distance. */
export const buildBlocks = (lines: readonly FragmentLine[]): BlockLines[] =>
  joinLines(
    lines,
    line => styleSignature(dominantStyle(line.cells)),
    line => (beginsAtRight(line) ? inkEnd(line) : line.origin),
    at => endTogether(lines, at),
  );

/** In points: as exactly lines begin or end together that are aligned there. */
const ALIGNED = 0.3;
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

function beginTogether(line: FragmentLine, next?: FragmentLine, third?: FragmentLine): boolean {
  const indent = next ? alongFrom(line.origin, next.origin, line) : Infinity;
  return indent < ALIGNED || (indent < INDENT * line.style.fs && !!next && !!third && beginTogether(next, third));
}

/** Joins lines of which less is known. `signatureOf` tells the type of one, `isAligned` whether it ends as the one before. */
export function joinLines<Line extends PlacedLine>(
  lines: readonly Line[],
  signatureOf: (line: Line) => string,
  beginOf: (line: Line) => Point = ({ origin }) => origin,
  isAligned: (rank: number) => boolean = () => false,
) {
  const blocks: BlockOf<Line>[] = [];
  let lastSignature: string | undefined;
  for (const [rank, line] of lines.entries()) {
    const block = blocks.at(-1);
    const signature = signatureOf(line);
    const sides = { beginOf, isAligned: () => isAligned(rank) };
    const relation = block && signature === lastSignature ? relationOf(block, line, sides) : 'apart';
    lastSignature = signature;

    if (block && relation === 'goesOn') block.push(line);
    else if (block && relation === 'begun') blocks.push([block.pop() as Line, line]);
    else blocks.push([line]);
  }
  return blocks;
}

interface Sides<Line> {
  beginOf(line: Line): Point;
  isAligned(): boolean;
}

function relationOf<Line extends PlacedLine>(block: BlockOf<Line>, line: Line, { beginOf, isAligned }: Sides<Line>) {
  const [first, second] = block;
  const last = block.at(-1) as Line;
  if (!sameDirection(last.style, line.style)) return 'apart';

  const { u, n, fs } = last.style;
  const down = (from: PlacedLine, to: PlacedLine) => -dot(vectorBetween(from.origin, to.origin), n);
  const step = down(last, line);
  const spacing = second ? down(first, second) : step;
  // Measured from the second line, since the first may be indented or hang.
  const indent = dot(vectorBetween(beginOf(second ?? first), beginOf(line)), u);
  if (!(step > 0.85 * fs && (Math.abs(indent) < 3 * fs || isAligned()))) return 'apart';
  if (step < 2.2 * fs && Math.abs(step - spacing) < 0.25 * fs) return 'goesOn';
  // Only the line after a text shows that it was set apart from those above.
  return second && step < spacing - 0.25 * fs ? 'begun' : 'apart';
}
