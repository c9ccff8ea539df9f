import { dot, type Point } from '../../geometry/geometry';
import type { BlockLines } from './buildBlocks';
import type { FragmentLine } from './buildLines';
import { lineText } from './cells';
import { isFromRight } from './fromRight';
import { inkEnd, inkStart } from './lineWidth';
import { readCells } from './readCells';
import { sideOf } from './readingOrder';

/** The lines of a paragraph with their cells as they are read: what is typed or replaced there comes in this order. */
export function linesAsRead(lines: BlockLines): BlockLines {
  if (!lines.some(({ cells }) => cells.some(({ text }) => isFromRight(text)))) return lines;
  const side = sideOf(lines.flatMap(({ seen, cells }) => seen ?? cells));
  return lines.map(line => {
    const seen = line.seen ?? line.cells;
    return { ...line, seen, cells: [...readCells(seen, side)], fromRight: side === 'right' };
  }) as BlockLines;
}

const sides = new WeakMap<FragmentLine, boolean>();

/** Whether a line begins at its right end, by most of its letters where its paragraph doesn't tell. */
export function beginsAtRight(line: FragmentLine): boolean {
  const known = line.fromRight ?? sides.get(line);
  if (known !== undefined) return known;
  const found = isFromRight(lineText(line.cells)) && sideOf(line.cells) === 'right';
  sides.set(line, found);
  return found;
}

/** Where a line begins and ends along a direction of writing. What is read from the right is measured from there. */
export function extentAsRead(line: FragmentLine, u: Point, isTurned = beginsAtRight(line)): [from: number, to: number] {
  const [from, to] = [dot(isTurned ? inkStart(line) : line.origin, u), dot(inkEnd(line), u)];
  return isTurned ? [-to, -from] : [from, to];
}
