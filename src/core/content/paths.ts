import type { Matrix, Rect } from '../geometry/geometry';
import type { ContentOp } from './operands';

export const CONSTRUCTING = new Set(['m', 'l', 'c', 'v', 'y', 're', 'h', 'W', 'W*']);

/** What the operators that end a path do with it: the operator that only fills, and whether its line is drawn. */
export const PAINTING: ReadonlyMap<string, { fill?: 'f' | 'f*'; strokes?: boolean; closes?: boolean }> = new Map([
  ['n', {}],
  ['f', { fill: 'f' }],
  ['F', { fill: 'f' }],
  ['f*', { fill: 'f*' }],
  ['S', { strokes: true }],
  ['s', { strokes: true, closes: true }],
  ['B', { fill: 'f', strokes: true }],
  ['B*', { fill: 'f*', strokes: true }],
  ['b', { fill: 'f', strokes: true, closes: true }],
  ['b*', { fill: 'f*', strokes: true, closes: true }],
]);

/** How many numbers each of them needs. */
const OPERANDS: Readonly<Record<string, number>> = { m: 2, l: 2, c: 6, v: 4, y: 4, re: 4 };

/** Where the numbers of an operation begin: readers take the last of too many. Below 0 where some are missing. */
export const firstOperand = ({ op, args }: ContentOp) => args.length - (OPERANDS[op] ?? 0);

/** Grows around a path while it is made. A map has millions of its operations, so this makes no objects. */
export class PathBounds {
  private x1 = Infinity;
  private y1 = Infinity;
  private x2 = -Infinity;
  private y2 = -Infinity;

  add(operation: ContentOp, matrix: Matrix) {
    const first = firstOperand(operation);
    const args = operation.args as readonly number[];
    if (first < 0) return;
    if (operation.op === 're') {
      const [x, y, width, height] = (first ? args.slice(first) : args) as [number, number, number, number];
      this.reach(matrix, x, y);
      this.reach(matrix, x + width, y);
      this.reach(matrix, x, y + height);
      this.reach(matrix, x + width, y + height);
      return;
    }
    for (let at = first; at + 1 < args.length; at += 2) this.reach(matrix, args[at] as number, args[at + 1] as number);
  }

  private reach([a, b, c, d, e, f]: Matrix, x: number, y: number) {
    const [left, bottom] = [a * x + c * y + e, b * x + d * y + f];
    if (left < this.x1) this.x1 = left;
    if (left > this.x2) this.x2 = left;
    if (bottom < this.y1) this.y1 = bottom;
    if (bottom > this.y2) this.y2 = bottom;
  }

  get rect(): Rect {
    return [this.x1, this.y1, this.x2, this.y2];
  }
}
