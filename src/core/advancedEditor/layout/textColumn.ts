import type { Extents } from './pushes';

/** A paragraph, seen along its lines and across them. */
export interface ColumnText extends Extents {
  lines: number;
}

/** In points: what is off by less stands in the same column. */
const NEAR = 3;
/** Shorter texts, such as other headings, say nothing of how wide a column is. */
const LEAST_LINES = 2;
/** Of its width. */
const RAGGED = 0.12;

/**
 * Between which places a short paragraph is aligned: those of the nearest text above or below that reaches farther to
 * both sides, else the margins of the page, which are taken to be equal. A long one has its own width.
 */
export function textColumn(
  own: ColumnText,
  others: readonly ColumnText[],
  [pageFrom, pageTo]: readonly [number, number],
): readonly [from: number, to: number] {
  const [from, to] = own.along;
  if (own.lines > 2) return own.along;
  const beside = others.filter(({ perp: [low, high] }) => low < own.perp[1] && high > own.perp[0]);
  const distance = ({ perp: [low, high] }: Extents) => Math.max(low - own.perp[1], own.perp[0] - high);
  const [nearest] = others
    .filter(other => !beside.includes(other) && other.lines >= LEAST_LINES)
    .filter(({ along }) => along[0] <= from + NEAR && along[1] >= to - NEAR)
    .sort((a, b) => distance(a) - distance(b));
  const margin = Math.max(0, Math.min(...[own, ...others].map(({ along }) => along[0])) - pageFrom);
  const [left = from, right = to] = nearest ? columnOf(nearest, others) : [pageFrom + margin, pageTo - margin];
  // Never over what stands in the same line.
  const before = beside.flatMap(({ along }) => (along[1] <= from ? along[1] : []));
  const after = beside.flatMap(({ along }) => (along[0] >= to ? along[0] : []));
  return [Math.min(from, Math.max(left, ...before)), Math.max(to, Math.min(right, ...after))];
}

/** A list is indented in its column, and a ragged text ends a little before that does: wider ones around it tell. */
function columnOf({ along: [from, to] }: ColumnText, others: readonly ColumnText[]) {
  const slack = RAGGED * (to - from);
  const wider = others.filter(
    ({ along }) => along[0] < from + NEAR && along[1] > to - slack && along[1] - along[0] < to - from + slack,
  );
  return [Math.min(from, ...wider.map(({ along }) => along[0])), Math.max(to, ...wider.map(({ along }) => along[1]))];
}
