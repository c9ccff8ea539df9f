import { formatExact, formatNumber } from '../content/writeContent';
import type { Matrix } from '../geometry/geometry';
import { NUMBER_COUNT, type Path, type XpsGeometry } from './path';

/** Above it, four decimals are too coarse. */
const LARGE_SCALE = 20;

/** For matrices, whose numbers may be tiny. */
export const exactly = (name: string, ...numbers: readonly number[]) => [...numbers.map(formatExact), name].join(' ');

/** The path, in a space that this matrix leads out of. */
export function writePath({ operators, numbers }: Path, [a, b, c, d]: Matrix): string {
  const format =
    Math.max(Math.abs(a), Math.abs(b), Math.abs(c), Math.abs(d)) > LARGE_SCALE ? formatExact : formatNumber;
  const parts: string[] = [];
  let at = 0;
  for (const operator of operators) {
    const end = at + NUMBER_COUNT[operator];
    for (; at < end; at++) parts.push(format(numbers[at] as number));
    parts.push(operator);
  }
  return parts.join(' ');
}

export const clipTo = ({ evenOdd }: XpsGeometry) => (evenOdd ? 'W* n' : 'W n');
