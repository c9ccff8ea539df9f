import {
  dot,
  type Matrix,
  moveAlong,
  moveRect,
  multiplyMatrices,
  type Point,
  type Rect,
} from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';

/** Where the text of a paragraph stands on the page, whichever way it and the page are turned. In points. */
export interface TextPlace {
  /** From here, where its first baseline begins, to page space: to the right along the text, and down its lines. */
  toPage: Matrix;
  width: number;
  /** From the first baseline to the last. */
  depth: number;
}

/** In page space: where its lines lead to, and where they follow each other. */
export function directionsOf({ angle }: TextBlock): { along: Point; down: Point } {
  const turn = (angle * Math.PI) / 180;
  return { along: [Math.cos(turn), Math.sin(turn)], down: [Math.sin(turn), -Math.cos(turn)] };
}

/** Where an edited paragraph stands, as long as its lines are not known: they may be more than were printed. */
export function roughBox(block: TextBlock, edit: TextEdit | undefined): Rect {
  const { offset = [0, 0], style } = edit ?? {};
  return moveRect(block.bbox, moveAlong(offset, directionsOf(block).down, dropOf(style)));
}

const dropOf = (style: TextEdit['style']) => Math.max(0, style?.spaceBefore ?? 0) + (style?.pushed ?? 0);

export function placeText(block: TextBlock, { offset, width, style }: TextEdit): TextPlace {
  const { along, down } = directionsOf(block);
  const [left, right] = extentOf(block, along);
  const [first = 0, ...others] = block.lines.map(({ origin }) => dot(origin, down));
  return {
    toPage: [...along, ...down, ...moveAlong(moveAlong(offset, along, left), down, first + dropOf(style))],
    width: width ?? right - left,
    depth: (others.at(-1) ?? first) - first,
  };
}

/** As a style of an element whose corner stands there, and whose pixels are those of the layer. */
export function cssPlace({ toPage }: Pick<TextPlace, 'toPage'>, toLayer: Matrix, scale: number) {
  const [a, b, c, d, x, y] = multiplyMatrices(toPage, toLayer);
  return `matrix(${[a / scale, b / scale, c / scale, d / scale, x, y]})`;
}

/** How far a length has to grow for what it sets apart from the first baseline to begin at a pixel: letters stay sharp. */
export function toPixel({ toPage }: TextPlace, toLayer: Matrix, scale: number, length: number) {
  const [, , c, d, x, y] = multiplyMatrices(toPage, toLayer);
  const pixels = ((x * c + y * d) / scale - length) * devicePixelRatio;
  return (pixels - Math.floor(pixels)) / devicePixelRatio;
}

/** Seen along a direction. */
function extentOf({ lines }: TextBlock, along: Point): [from: number, to: number] {
  const starts = lines.map(({ origin }) => dot(origin, along));
  return [Math.min(...starts), Math.max(...lines.map(({ width }, index) => (starts[index] ?? 0) + width))];
}
