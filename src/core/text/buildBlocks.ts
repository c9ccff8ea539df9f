import { dot, vectorBetween } from '../document/geometry';
import type { FragmentLine } from './buildLines';
import { dominantStyle, sameDirection, styleSignature } from './fragmentStyle';

/** The lines of one paragraph. */
export type BlockLines = [FragmentLine, ...FragmentLine[]];

/** Joins each line to the block before it where it has the same type and follows at the same distance. */
export function buildBlocks(lines: readonly FragmentLine[]): BlockLines[] {
  const blocks: BlockLines[] = [];
  let lastSignature: string | undefined;
  for (const line of lines) {
    const block = blocks.at(-1);
    const signature = styleSignature(dominantStyle(line.cells));
    const relation = block && signature === lastSignature ? relationOf(block, line) : 'apart';
    lastSignature = signature;

    if (block && relation === 'goesOn') block.push(line);
    else if (block && relation === 'afterHeading') blocks.push([block.pop() as FragmentLine, line]);
    else blocks.push([line]);
  }
  return blocks;
}

function relationOf(block: BlockLines, line: FragmentLine) {
  const [first, second] = block;
  const last = block.at(-1) as FragmentLine;
  if (!sameDirection(last.style, line.style)) return 'apart';

  const { u, n, fs } = last.style;
  const down = (from: FragmentLine, to: FragmentLine) => -dot(vectorBetween(from.origin, to.origin), n);
  const step = down(last, line);
  const spacing = second ? down(first, second) : step;
  // Measured from the second line, since the first may be indented or hang.
  const indent = dot(vectorBetween((second ?? first).origin, line.origin), u);
  if (!(step > 0.85 * fs && Math.abs(indent) < 3 * fs)) return 'apart';
  if (step < 2.2 * fs && Math.abs(step - spacing) < 0.25 * fs) return 'goesOn';
  // Only the third line shows that the first one was set apart.
  return block.length === 2 && step < spacing - 0.25 * fs ? 'afterHeading' : 'apart';
}
