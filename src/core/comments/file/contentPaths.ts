// Paths and how they are painted, as operators of a PDF content (ISO 32000-1, 8.4 and 8.5).
import { formatNumber, operator } from '../../content/writeContent';
import type { Rgb } from '../../document/color';
import type { Point, Rect } from '../../document/geometry';
import { dashPattern, type PathStep } from '../../text/paragraphLayout';
import type { DashStyle } from '../commentFormat';
import type { CloudArc } from '../shape/clouds';

export const strokeColor = (color: Rgb) => operator('RG', ...color);
export const dashes = (pattern: readonly number[]) => `[${pattern.map(formatNumber).join(' ')}] 0 d`;
export const ROUND = '1 J 1 j';

/** Its ends and corners are as they are until `ROUND`. */
export const strokeStyle = ({ color, width, dash }: { color: Rgb; width: number; dash?: DashStyle }) =>
  `${strokeColor(color)} ${operator('w', width)} ${dashes(dashPattern(dash, width))}`;

export const pathOf = (points: readonly Point[], closed = false) =>
  points.map((point, index) => operator(index ? 'l' : 'm', ...point)).join(' ') + (closed ? ' h' : '');

const curve = (...points: readonly Point[]) => operator('c', ...points.flat());

/** How far the control points of a quarter circle are from its ends, as a part of the radius. */
const KAPPA = 0.5522848;

/** A box whose corners are quarters of ellipses. */
export function roundedPath([x1, y1, x2, y2]: Rect, rx: number, ry = rx) {
  const [inX, inY] = [rx * (1 - KAPPA), ry * (1 - KAPPA)];
  return [
    operator('m', x1 + rx, y1),
    operator('l', x2 - rx, y1),
    curve([x2 - inX, y1], [x2, y1 + inY], [x2, y1 + ry]),
    operator('l', x2, y2 - ry),
    curve([x2, y2 - inY], [x2 - inX, y2], [x2 - rx, y2]),
    operator('l', x1 + rx, y2),
    curve([x1 + inX, y2], [x1, y2 - inY], [x1, y2 - ry]),
    operator('l', x1, y1 + ry),
    curve([x1, y1 + inY], [x1 + inX, y1], [x1 + rx, y1]),
    'h',
  ].join(' ');
}

export const ellipsePath = (rect: Rect) => roundedPath(rect, (rect[2] - rect[0]) / 2, (rect[3] - rect[1]) / 2);

export const cloudPath = (arcs: readonly CloudArc[]) =>
  arcs.map(({ from, c1, c2, to }, index) => (index ? '' : `${operator('m', ...from)} `) + curve(c1, c2, to)).join(' ') +
  (arcs.length ? ' h' : '');

const OPERATORS = { M: 'm', L: 'l', C: 'c', Z: 'h' };

export const drawingPath = (steps: readonly PathStep[]) =>
  steps.map(({ op, points }) => operator(OPERATORS[op], ...points.flat())).join(' ');
