// Form fields stand beside their text, or below it: they go where that goes.
import type { Point, Rect } from '../../geometry/geometry';
import { sharesColumn } from './columns';
import { type Extents, extentsAt } from './pushes';

/** A text where it stood, and how far it has gone since. */
export interface MovedText extends Extents {
  by: Point;
  /** By so much it has become longer. */
  longer: number;
}

/** Of the lower one of the two. */
const ON_LINE = 0.5;

export function isOnLine(a: Extents, b: Extents): boolean {
  const shared = Math.min(a.perp[1], b.perp[1]) - Math.max(a.perp[0], b.perp[0]);
  return shared > ON_LINE * Math.min(a.perp[1] - a.perp[0], b.perp[1] - b.perp[0]);
}

const gapBetween = ({ along: a }: Extents, { along: b }: Extents) => Math.max(0, a[0] - b[1], b[0] - a[1]);

/** How far a field goes that lies on no text. `down` is one point down the page. */
export function moveBesideText(field: Rect, texts: readonly MovedText[], angle: number, down: Point): Point {
  const place = extentsAt(field, angle);
  const [nearest] = texts
    .filter(text => isOnLine(text, place))
    .sort((a, b) => gapBetween(a, place) - gapBetween(b, place));
  if (nearest) return nearest.by;
  const column = texts.filter(text => sharesColumn(text, place));
  const [below] = column.filter(({ perp }) => perp[1] <= place.perp[1]).sort((a, b) => b.perp[1] - a.perp[1]);
  if (below) return below.by;
  const [above] = column.sort((a, b) => a.perp[0] - b.perp[0]);
  const longer = above?.longer ?? 0;
  return above ? [above.by[0] + down[0] * longer, above.by[1] + down[1] * longer] : [0, 0];
}
