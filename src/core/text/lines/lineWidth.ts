import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import type { FragmentLine } from './buildLines';
import { glyphEnd, isBlank } from './cells';

/** The end of the last glyph that is no space. */
export function inkEnd({ cells, seen = cells, end }: FragmentLine): Point {
  const last = seen.findLast(cell => cell.glyph && !isBlank(cell.text));
  return last?.glyph ? glyphEnd(last.glyph, last.run.style) : end;
}

/** Where the first glyph begins that is no space. */
export const inkStart = ({ cells, seen = cells, origin }: FragmentLine): Point =>
  seen.find(cell => cell.glyph && !isBlank(cell.text))?.glyph?.origin ?? origin;

export const lineWidth = (line: FragmentLine) => dot(vectorBetween(line.origin, inkEnd(line)), line.style.u);

export function firstWordWidth(line: FragmentLine): number {
  let width = 0;
  for (const { text, glyph } of line.cells) {
    if (text !== '' && isBlank(text)) break;
    width += glyph?.advance ?? 0;
  }
  return width;
}
