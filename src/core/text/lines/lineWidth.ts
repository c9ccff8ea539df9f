import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import type { FragmentLine } from './buildLines';
import { glyphEnd, isBlank } from './cells';

/** The end of the last glyph that is no space. */
export function inkEnd(line: FragmentLine): Point {
  const last = line.cells.findLast(cell => cell.glyph && !isBlank(cell.text));
  return last?.glyph ? glyphEnd(last.glyph, last.run.style) : line.end;
}

export const lineWidth = (line: FragmentLine) => dot(vectorBetween(line.origin, inkEnd(line)), line.style.u);

export function firstWordWidth(line: FragmentLine): number {
  let width = 0;
  for (const { text, glyph } of line.cells) {
    if (text !== '' && isBlank(text)) break;
    width += glyph?.advance ?? 0;
  }
  return width;
}
