// Paths and how they are painted, as operators of a PDF content (ISO 32000-1, 8.4 and 8.5).
import { formatNumber, operator } from '../../content/writeContent';
import { ellipseIn, roundedBox } from '../../document/roundedBox';
import type { Rgb } from '../../geometry/color';
import type { Point, Rect } from '../../geometry/geometry';
import { dashPattern, type PathStep } from '../../text/lines/paragraphLayout';
import type { DashStyle } from '../commentFormat';
import type { CloudArc } from '../shape/clouds';

export const strokeColor = (color: Rgb) => operator('RG', ...color);
export const dashes = (pattern: readonly number[]) => `[${pattern.map(formatNumber).join(' ')}] 0 d`;
export const ROUND = '1 J 1 j';

/** How a line is drawn. Its ends and corners are as they are until `ROUND`. */
export const strokeStyle = ({ color, width, dash }: { color: Rgb; width: number; dash?: DashStyle }) =>
  `${strokeColor(color)} ${operator('w', width)} ${dashes(dashPattern(dash, width))}`;

export const pathOf = (points: readonly Point[], closed = false) =>
  points.map((point, index) => operator(index ? 'l' : 'm', ...point)).join(' ') + (closed ? ' h' : '');

const curve = (...points: readonly Point[]) => operator('c', ...points.flat());

export const cloudPath = (arcs: readonly CloudArc[]) =>
  arcs.map(({ from, c1, c2, to }, index) => (index ? '' : `${operator('m', ...from)} `) + curve(c1, c2, to)).join(' ') +
  (arcs.length ? ' h' : '');

const OPERATORS = { M: 'm', L: 'l', C: 'c', Z: 'h' };

export const drawingPath = (steps: readonly PathStep[]) =>
  steps.map(({ op, points }) => operator(OPERATORS[op], ...points.flat())).join(' ');

export const roundedPath = (...box: Parameters<typeof roundedBox>) => drawingPath(roundedBox(...box));
export const ellipsePath = (box: Rect) => drawingPath(ellipseIn(box));
