import { applyMatrix, boundsOf, type Matrix, type Point, type Rect } from '../geometry/geometry';

/** As PDF names what a path is made of. */
type PathOperator = 'm' | 'l' | 'c' | 'h';

/** How many numbers an operator has. */
export const NUMBER_COUNT: Readonly<Record<PathOperator, number>> = { m: 2, l: 2, c: 6, h: 0 };

/** A path with its numbers in one list: a map has millions of them. */
export class Path {
  readonly operators: PathOperator[] = [];
  readonly numbers: number[] = [];

  get isEmpty() {
    return this.operators.length === 0;
  }

  move(x: number, y: number) {
    this.operators.push('m');
    this.numbers.push(x, y);
  }

  line(x: number, y: number) {
    this.operators.push('l');
    this.numbers.push(x, y);
  }

  curve(x1: number, y1: number, x2: number, y2: number, x: number, y: number) {
    this.operators.push('c');
    this.numbers.push(x1, y1, x2, y2, x, y);
  }

  /** A curve with a single control point, from where the path stands. */
  quadratic(fromX: number, fromY: number, x1: number, y1: number, x: number, y: number) {
    const towards = (from: number, control: number) => from + (2 / 3) * (control - from);
    this.curve(towards(fromX, x1), towards(fromY, y1), towards(x, x1), towards(y, y1), x, y);
  }

  close() {
    this.operators.push('h');
  }

  append({ operators, numbers }: Path) {
    for (const operator of operators) this.operators.push(operator);
    for (const value of numbers) this.numbers.push(value);
  }

  under(matrix: Matrix): Path {
    const path = new Path();
    for (const operator of this.operators) path.operators.push(operator);
    for (const point of this.points()) path.numbers.push(...applyMatrix(matrix, point));
    return path;
  }

  /** Around all its points, those that pull its curves too. */
  bounds(): Rect {
    return boundsOf(this.points());
  }

  /** The rectangle that it draws, if that is an upright one and all that it draws. */
  rectangle(): Rect | undefined {
    if (this.operators.length > 6 || !/^ml{3,4}h?$/.test(this.operators.join(''))) return undefined;
    const [first, second, third, fourth, fifth = first] = [...this.points()] as [Point, Point, Point, Point, Point?];
    const corners = [first, second, third, fourth, first];
    const isUpright = corners.slice(1).every(([x, y], index) => x === corners[index]?.[0] || y === corners[index]?.[1]);
    const isCrossed = (a: Point, b: Point) => a[0] !== b[0] && a[1] !== b[1];
    const isClosed = fifth[0] === first[0] && fifth[1] === first[1];
    return isUpright && isClosed && isCrossed(first, third) && isCrossed(second, fourth) ? this.bounds() : undefined;
  }

  private *points(): Iterable<Point> {
    const { numbers } = this;
    for (let at = 0; at < numbers.length; at += 2) yield [numbers[at] as number, numbers[at + 1] as number];
  }
}

export interface XpsGeometry {
  path: Path;
  /** What a pen draws of it; all when absent. */
  outline?: Path;
  evenOdd: boolean;
}

export function rectangle([x1, y1, x2, y2]: Rect): XpsGeometry {
  const path = new Path();
  path.move(x1, y1);
  path.line(x2, y1);
  path.line(x2, y2);
  path.line(x1, y2);
  path.close();
  return { path, evenOdd: false };
}
