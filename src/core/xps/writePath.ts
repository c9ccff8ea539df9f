import { formatExact, formatNumber } from '../content/writeContent';
import type { Matrix, Rect } from '../document/geometry';
import type { Segment, XpsGeometry } from './geometry';

/** Above it, four decimals are too coarse. */
const LARGE_SCALE = 20;

/** For matrices, whose numbers may be tiny. */
export const exactly = (name: string, ...numbers: readonly number[]) => [...numbers.map(formatExact), name].join(' ');

/** The path, in a space that this matrix leads out of. */
export function writePath(segments: readonly Segment[], [a, b, c, d]: Matrix): string {
  const format =
    Math.max(Math.abs(a), Math.abs(b), Math.abs(c), Math.abs(d)) > LARGE_SCALE ? formatExact : formatNumber;
  const lines: string[] = [];
  for (const segment of segments) {
    let line = '';
    for (let at = 1; at < segment.length; at++) line += `${format(segment[at] as number)} `;
    lines.push(line + segment[0]);
  }
  return lines.join('\n');
}

export const clipTo = ({ evenOdd }: XpsGeometry) => (evenOdd ? 'W* n' : 'W n');

export const rectangle = ([x1, y1, x2, y2]: Rect): XpsGeometry => ({
  segments: [['m', x1, y1], ['l', x2, y1], ['l', x2, y2], ['l', x1, y2], ['h']],
  evenOdd: false,
});
