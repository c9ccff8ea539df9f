// The shapes at the ends of lines, arrows and the leaders of callouts.
import { moveAlong, type Point, vectorBetween } from '../../geometry/geometry';
import type { Line } from '../annotation';
import type { LineEnding, TipStyle } from '../commentFormat';

export const LINE_ENDING_PDF: Readonly<Record<LineEnding, string>> = {
  none: 'None',
  openArrow: 'OpenArrow',
  closedArrow: 'ClosedArrow',
  rOpenArrow: 'ROpenArrow',
  rClosedArrow: 'RClosedArrow',
  butt: 'Butt',
  circle: 'Circle',
  square: 'Square',
  diamond: 'Diamond',
  slash: 'Slash',
};

export const CALLOUT_TIP_PDF: Readonly<Record<TipStyle, string>> = {
  openArrow: 'OpenArrow',
  closedArrow: 'ClosedArrow',
  circle: 'Circle',
  square: 'Square',
  diamond: 'Diamond',
  none: 'None',
};

/** An arrow for what no callout can have. */
export const calloutTipOf = (name: string | undefined) =>
  (Object.keys(CALLOUT_TIP_PDF) as TipStyle[]).find(tip => CALLOUT_TIP_PDF[tip] === name) ?? 'openArrow';

type Ends = readonly [start: LineEnding, end: LineEnding];

const usualEnds = (kind: Line['kind']): Ends => (kind === 'arrow' ? ['none', 'openArrow'] : ['none', 'none']);

export const lineEndsOf = ({ kind, ends }: Pick<Line, 'kind' | 'ends'>): Ends => ends ?? usualEnds(kind);

/** From its name in a PDF or another file, in small or capital letters. */
export function lineEndingOf(name: string | undefined): LineEnding {
  const endings = Object.entries(LINE_ENDING_PDF) as [LineEnding, string][];
  return endings.find(([, pdfName]) => pdfName.toLowerCase() === name?.toLowerCase())?.[0] ?? 'none';
}

/** Of a line that was read: an arrow is one with an arrow at either end. */
export function lineFromEnds(ends: Ends): Pick<Line, 'kind' | 'ends'> {
  const kind = ends.some(end => /arrow/i.test(end)) ? 'arrow' : 'line';
  return String(ends) === String(usualEnds(kind)) ? { kind } : { kind, ends };
}

export interface EndingShape {
  points: readonly Point[];
  closed: boolean;
  /** With the comment's colour, before its line is drawn. */
  filled: boolean;
}

const unit = (angle: number): Point => [Math.cos(angle), Math.sin(angle)];
const degrees = (count: number) => (count * Math.PI) / 180;

function angleBetween(from: Point, to: Point) {
  const [dx, dy] = vectorBetween(from, to);
  return Math.atan2(dy, dx);
}

/** The ends of its two wings. */
export function arrowHead(from: Point, to: Point, width: number): [Point, Point] {
  const angle = angleBetween(from, to);
  const wing = (spread: number) => moveAlong(to, unit(angle + degrees(spread)), -(6 + 3 * width));
  return [wing(-25), wing(25)];
}

/** What is drawn at `tip`, where a line of this width arrives from `prev`. */
export function lineEndingShapes(prev: Point, tip: Point, width: number, style: LineEnding): EndingShape[] {
  const size = 2.5 + 1.5 * width;
  const around = (offsets: readonly Point[]): EndingShape[] => [
    { points: offsets.map(([x, y]): Point => [tip[0] + size * x, tip[1] + size * y]), closed: true, filled: true },
  ];
  const arrow = (from: Point, filled: boolean): EndingShape[] => {
    const [first, second] = arrowHead(from, tip, width);
    return [{ points: [first, tip, second], closed: filled, filled }];
  };
  const bar = (angle: number): EndingShape[] => {
    const direction = unit(angleBetween(prev, tip) + degrees(angle));
    const points = [-1.4, 1.4].map(length => moveAlong(tip, direction, length * size));
    return [{ points, closed: false, filled: false }];
  };
  const beyond = moveAlong(tip, vectorBetween(prev, tip), 1);

  switch (style) {
    case 'none':
      return [];
    case 'openArrow':
    case 'closedArrow':
      return arrow(prev, style === 'closedArrow');
    case 'rOpenArrow':
    case 'rClosedArrow':
      return arrow(beyond, style === 'rClosedArrow');
    case 'butt':
      return bar(90);
    case 'slash':
      return bar(120);
    case 'circle':
      return around(Array.from({ length: 16 }, (_, at) => unit(degrees(at * 22.5))));
    case 'square':
      return around([
        [-1, -1],
        [1, -1],
        [1, 1],
        [-1, 1],
      ]);
    default:
      return around([
        [0, -1.3],
        [1, 0],
        [0, 1.3],
        [-1, 0],
      ]);
  }
}

/** `prev` is the point before the tip on the callout's leader. */
export const calloutTipShapes = (prev: Point, tip: Point, width: number, style: TipStyle = 'openArrow') =>
  lineEndingShapes(prev, tip, width, style);
