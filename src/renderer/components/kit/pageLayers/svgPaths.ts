/*
 * Turns geometry into strings for the `d` of an SVG path, in the coordinates it is given.
 */
import type { CloudArc } from '../../../../core/comments/shape/clouds';
import type { Point, Rect } from '../../../../core/geometry/geometry';
import type { PathStep } from '../../../../core/text/lines/paragraphLayout';

/**
 * Each point becomes "x,y" by array coercion: [[0,0],[5,5]] gives "M0,0L5,5".
 */
export const pathOf = (points: readonly Point[], closed?: boolean) => `M${points.join('L')}${closed ? 'Z' : ''}`;

export const boxPath = ([x1, y1, x2, y2]: Rect) => `M${x1} ${y1}H${x2}V${y2}H${x1}Z`;

export function ellipsePath([x1, y1, x2, y2]: Rect) {
  // One sweep flag serves both halves: the second runs back, so it bulges to the other side.
  const half = (toX: number) => `A${(x2 - x1) / 2} ${(y2 - y1) / 2} 0 0 0 ${toX} ${(y1 + y2) / 2}`;
  return `M${x1} ${(y1 + y2) / 2}${half(x2)}${half(x1)}Z`;
}

/**
 * Without arcs there is no start point, hence the empty path.
 */
export const cloudPath = (arcs: readonly CloudArc[]) =>
  arcs.length ? `M${arcs[0]?.from}${arcs.map(({ c1, c2, to }) => `C${c1} ${c2} ${to}`).join('')}Z` : '';

export const stepsPath = (steps: readonly PathStep[]) => steps.map(({ op, points }) => op + points.join(' ')).join('');
