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
    endTogether,
  );

/** In points: as exactly lines end together that are aligned on the right. */
const ALIGNED = 0.3;
/** Amounts below each other are aligned too, but each is a cell of its own. */
const WORDS = /\p{L}{3}/u;

const endTogether = (line: FragmentLine, next: FragmentLine) =>
  Math.abs(dot(vectorBetween(inkEnd(line), inkEnd(next)), line.style.u)) < ALIGNED &&
  [line, next].every(({ cells }) => WORDS.test(lineText(cells)));

/** Joins lines of which less is known. `signatureOf` tells the type of one. */
export function joinLines<Line extends PlacedLine>(
  lines: readonly Line[],
  signatureOf: (line: Line) => string,
  beginOf: (line: Line) => Point = ({ origin }) => origin,
  areAligned: (line: Line, next: Line) => boolean = () => false,
) {
  const blocks: BlockOf<Line>[] = [];
  let lastSignature: string | undefined;
  for (const line of lines) {
    const block = blocks.at(-1);
    const signature = signatureOf(line);
    const relation = block && signature === lastSignature ? relationOf(block, line, { beginOf, areAligned }) : 'apart';
    lastSignature = signature;

    if (block && relation === 'goesOn') block.push(line);
    else if (block && relation === 'begun') blocks.push([block.pop() as Line, line]);
    else blocks.push([line]);
  }
  return blocks;
}

interface Sides<Line> {
  beginOf(line: Line): Point;
  areAligned(line: Line, next: Line): boolean;
}

function relationOf<Line extends PlacedLine>(block: BlockOf<Line>, line: Line, { beginOf, areAligned }: Sides<Line>) {
  const [first, second] = block;
  const last = block.at(-1) as Line;
  if (!sameDirection(last.style, line.style)) return 'apart';

  const { u, n, fs } = last.style;
  const down = (from: PlacedLine, to: PlacedLine) => -dot(vectorBetween(from.origin, to.origin), n);
  const step = down(last, line);
  const spacing = second ? down(first, second) : step;
  // Measured from the second line, since the first may be indented or hang.
  const indent = dot(vectorBetween(beginOf(second ?? first), beginOf(line)), u);
  if (!(step > 0.85 * fs && (Math.abs(indent) < 3 * fs || areAligned(last, line)))) return 'apart';
  if (step < 2.2 * fs && Math.abs(step - spacing) < 0.25 * fs) return 'goesOn';
  // Only the line after a text shows that it was set apart from those above.
  return second && step < spacing - 0.25 * fs ? 'begun' : 'apart';
}
