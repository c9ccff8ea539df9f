import { centerOf, dot, moveAlong, type Point, type Rect, rectCorners, vectorBetween } from '../../geometry/geometry';
import type { TextEdit } from '../edits/textEdit';
import type { ScanInfo, ScanLine } from './scanInfo';

/** Of a paragraph that was read from the picture of its page. */
export interface ScanEdit extends TextEdit {
  scan: ScanInfo;
}

export const isScanEdit = (edit: TextEdit): edit is ScanEdit => edit.scan !== undefined;

/** The corners of an area in page space, one after the other; it bulges nowhere inwards. */
export type Area = readonly Point[];

/** Of the way from one baseline to the next, what belongs to the upper line: accents need more room than descenders. */
const BELOW = 0.22;

/** Where the lines of a scan lead to, and where they come from. */
export function directionsOfScan({ direction: [x, y] = [1, 0] }: ScanInfo): { along: Point; up: Point } {
  return { along: [x, y], up: [-y, x] };
}

/** The lines that are written anew, by their ranks in the new text. All others stay as they were scanned. */
export function changedLines({ scan, original, text }: ScanEdit): ReadonlySet<number> {
  const [before, after] = [original.split('\n'), text.split('\n')];
  const { up } = directionsOfScan(scan);
  const heights = scan.lines.map(({ x, y }) => dot([x, y], up));
  // Lines can be told apart only one below the other.
  const areApart =
    before.length === heights.length && heights.every((height, at) => at === 0 || height < (heights[at - 1] as number));
  const ranks = Array.from({ length: Math.max(before.length, after.length, heights.length) }, (_, rank) => rank);
  return new Set(ranks.filter(rank => !areApart || before[rank] !== after[rank]));
}

/** What makes room for the new text of a paragraph. */
export function erasedAreas(edit: ScanEdit): Area[] {
  const { lines, erase, eraseCorners = rectCorners(erase) } = edit.scan;
  const { up } = directionsOfScan(edit.scan);
  const changed = changedLines(edit);
  const heightOf = ({ x, y }: ScanLine) => dot([x, y], up);
  /** Between a line and the one above it. */
  function border(rank: number) {
    const [above, below] = [lines[rank - 1], lines[rank]];
    if (!above || !below) return rank > 0 ? -Infinity : Infinity;
    return heightOf(above) - BELOW * (heightOf(above) - heightOf(below));
  }

  // Between two areas, a trace of what is below would shine through.
  const areas: Area[] = [];
  for (let from = 0; from < lines.length; from++) {
    if (!changed.has(from)) continue;
    let to = from + 1;
    while (to < lines.length && changed.has(to)) to++;
    const upTo = cutAbove(eraseCorners, up, border(from));
    areas.push(cutAbove(upTo, [-up[0], -up[1]], -border(to)));
    from = to;
  }
  return areas.filter(area => area.length > 2);
}

/** What of an area lies no further along a direction than `most`. */
function cutAbove(area: Area, direction: Point, most: number): Area {
  if (most === Infinity) return area;
  return area.flatMap((corner, at) => {
    const before = area.at(at - 1) as Point;
    const [from, to] = [dot(before, direction) - most, dot(corner, direction) - most];
    const crossing = from * to < 0 ? [moveAlong(before, vectorBetween(before, corner), from / (from - to))] : [];
    return to <= 0 ? [...crossing, corner] : crossing;
  });
}

/** Whether the middle of a box lies in one of the areas. */
export function liesIn(areas: readonly Area[], box: Rect): boolean {
  const middle = centerOf(box);
  return areas.some(area => {
    const sides = area.map((corner, at) => {
      const [dx, dy] = vectorBetween(area.at(at - 1) as Point, corner);
      const [x, y] = vectorBetween(corner, middle);
      return dx * y - dy * x;
    });
    return sides.every(side => side >= 0) || sides.every(side => side <= 0);
  });
}
