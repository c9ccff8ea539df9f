// How the lines of a paragraph and the strokes around its text are placed, on the screen and in the file alike.

import type { DashStyle } from '../../comments/commentFormat';
import type { Point } from '../../geometry/geometry';
import type { TextAlign, TextStyle } from '../../textStyle/textStyle';

/** A stretch of a line in one style. */
export interface LineSegment {
  text: string;
  width: number;
  /** The piece is drawn as a whole, so justifying leaves its spaces as they are. */
  foreign?: true;
}

export interface PlacedPiece<Segment> {
  segment: Segment;
  text: string;
  /** From the start of the usable width. */
  x: number;
  width: number;
}

interface Line<Segment> {
  segments: readonly Segment[];
  width: number;
  /** The line ends its paragraph. */
  last?: boolean;
}

/** One piece for each segment; of a justified line, one for each word and each run of spaces. */
export function placeLine<Segment extends LineSegment>(
  { segments, width, last }: Line<Segment>,
  usableWidth: number,
  align: TextAlign | undefined,
  measure: (text: string, segment: Segment) => number,
): PlacedPiece<Segment>[] {
  const free = Math.max(0, usableWidth - width);
  const spaces = align === 'justify' && !last ? segments.reduce((sum, segment) => sum + spacesIn(segment), 0) : 0;
  const pieces: PlacedPiece<Segment>[] = [];
  let x = align === 'center' ? free / 2 : align === 'right' ? free : 0;
  const place = (segment: Segment, text: string, width: number) => {
    pieces.push({ segment, text, x, width });
    x += width;
  };
  for (const segment of segments) {
    if (!free || !spaces || segment.foreign) {
      place(segment, segment.text, segment.width);
      continue;
    }
    for (const text of segment.text.match(/ +|[^ ]+/g) ?? []) {
      const stretch = text.startsWith(' ') ? (free / spaces) * text.length : 0;
      place(segment, text, measure(text, segment) + stretch);
    }
  }
  return pieces;
}

const spacesIn = ({ text, foreign }: LineSegment) => (foreign ? 0 : text.split(' ').length - 1);

interface Decorated {
  underline?: boolean;
  strike?: boolean;
  size: number;
  /** Above the baseline. */
  rise: number;
}

/** The stretches of a line that have one underline or one strike-through, so that no seam shows between words. */
export function decorationSpans<Segment extends Decorated>(pieces: readonly PlacedPiece<Segment>[]) {
  const spans: { segment: Segment; x: number; width: number }[] = [];
  for (const { segment, x, width } of pieces) {
    const span = spans.at(-1);
    if (span && decoratedAlike(span.segment, segment) && Math.abs(span.x + span.width - x) < 0.01) {
      span.width = x + width - span.x;
    } else spans.push({ segment, x, width });
  }
  return spans;
}

const decoratedAlike = (a: Decorated, b: Decorated) =>
  !a.underline === !b.underline && !a.strike === !b.strike && a.size === b.size && a.rise === b.rise;

export interface DecorationStroke {
  /** Above the baseline. */
  dy: number;
  width: number;
  /** None for a solid one. */
  dash: readonly number[];
}

export function underlineStrokes(kind: TextStyle['underlineStyle'], size: number, dy: number): DecorationStroke[] {
  const thin = Math.max(0.5, 0.06 * size);
  switch (kind) {
    case 'double':
      return [dy, dy - 2 * thin].map(dy => ({ dy, width: 0.7 * thin, dash: [] }));
    case 'thick':
      return [{ dy, width: 2 * thin, dash: [] }];
    case 'dotted':
      return [{ dy, width: thin, dash: [thin, 1.5 * thin] }];
    case 'dashed':
      return [{ dy, width: thin, dash: [0.3 * size, 0.2 * size] }];
    default:
      return [{ dy, width: thin, dash: [] }];
  }
}

const DASHES: Readonly<Record<DashStyle, readonly number[]>> = {
  dash: [3, 3],
  dot: [1, 2],
  dashdot: [4, 1, 2, 1],
  longdash: [8, 4],
  dense: [2, 1],
};

/** The lengths of a line's dashes and gaps; none for a solid one. */
export const dashPattern = (style: DashStyle | 'solid' | undefined, width: number): number[] =>
  style && style !== 'solid' ? DASHES[style].map(part => part * Math.max(1, width)) : [];

/** The style that comes nearest to such lengths. Those of a file may be none at all. */
export function nearestDash(pattern: readonly number[], width: number): DashStyle {
  const parts = (pattern.length ? pattern : [3]).map(part => part / Math.max(1, width));
  const difference = (style: DashStyle) =>
    [0, 1, 2, 3].reduce((sum, at) => {
      const own = DASHES[style];
      return sum + Math.abs((own[at % own.length] ?? 0) - (parts[at % parts.length] ?? 0));
    }, 0);
  const styles = Object.keys(DASHES) as DashStyle[];
  return styles.reduce((best, style) => (difference(style) < difference(best) ? style : best));
}

export interface PathStep {
  op: 'M' | 'L' | 'C' | 'Z';
  points: Point[];
}

const POINTS_OF = { M: 1, L: 1, C: 3, Z: 0 };

/** Reads a drawing in absolute moves, lines and curves. */
export function parsePath(path: string): PathStep[] {
  return Array.from(path.matchAll(/([MLCZ])([^MLCZ]*)/g), ([, op, rest = '']) => {
    const numbers = rest.match(/-?\d+(?:\.\d+)?/g)?.map(Number) ?? [];
    const count = POINTS_OF[op as PathStep['op']];
    const points = Array.from({ length: count }, (_, i): Point => [numbers[2 * i] ?? 0, numbers[2 * i + 1] ?? 0]);
    return { op: op as PathStep['op'], points };
  });
}
