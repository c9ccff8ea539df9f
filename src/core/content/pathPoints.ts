import { applyMatrix, type Matrix, type Point, rectCorners } from '../geometry/geometry';
import { type ContentOp, isNumber } from './operands';

/** How many points follow each other in the operands. */
const POINTS: Readonly<Record<string, number>> = { m: 1, l: 1, v: 2, y: 2, c: 3 };

/** That an operation of a path leads through, on its page. */
export const pointsOf = ({ op, args }: ContentOp, space: Matrix): Point[] =>
  ownPoints(op, args.filter(isNumber)).map(point => applyMatrix(space, point));

function ownPoints(op: string, numbers: readonly number[]): Point[] {
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  if (op === 're') return numbers.length < 4 ? [] : rectCorners([x, y, x + width, y + height]);
  const count = POINTS[op] ?? 0;
  if (numbers.length < 2 * count) return [];
  return Array.from({ length: count }, (_, at) => [numbers[2 * at] as number, numbers[2 * at + 1] as number]);
}
