import { inflate, isInRect, type Matrix, type Point, type Rect, transformRect } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';

/** In pixels: one hits a paragraph also beside its letters. */
const REACH = 3;

/** Where a press on a page lies by now, when that has got another size on the screen since. */
export const pressedIn = ({ width }: { width: number }, { x, y, width: before = width }: Press): Point => [
  (x * width) / before,
  (y * width) / before,
];

interface Press {
  x: number;
  y: number;
  width?: number;
}

/** Of those that lie over each other, the smallest is meant. Boxes are in page space. */
export function blockUnder(
  point: Point,
  placed: readonly { block: TextBlock; box: Rect }[],
  toLayer: Matrix,
): TextBlock | undefined {
  const area = ({ bbox: [x1, y1, x2, y2] }: TextBlock) => (x2 - x1) * (y2 - y1);
  const hits = placed.filter(({ box }) => isInRect(point, inflate(transformRect(toLayer, box), REACH)));
  return hits.map(({ block }) => block).sort((a, b) => area(a) - area(b))[0];
}
