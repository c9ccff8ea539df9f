import { dot, type Matrix, moveAlong, multiplyMatrices, type Point, type Rect } from '../../../core/document/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';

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

export function placeText(block: TextBlock, { offset, width }: TextEdit): TextPlace {
  const { along, down } = directionsOf(block);
  const [left, right] = extentOf(block, along);
  const [first = 0, ...others] = block.lines.map(({ origin }) => dot(origin, down));
  return {
    toPage: [...along, ...down, ...moveAlong(moveAlong(offset, along, left), down, first)],
    width: width ?? right - left,
    depth: (others.at(-1) ?? first) - first,
  };
}

/** As a style of an element whose corner stands there, and whose pixels are those of the layer. */
export function cssPlace({ toPage }: TextPlace, toLayer: Matrix, scale: number) {
  const [a, b, c, d, x, y] = multiplyMatrices(toPage, toLayer);
  return `matrix(${[a / scale, b / scale, c / scale, d / scale, x, y]})`;
}

/** Seen along a direction. */
function extentOf({ lines }: TextBlock, along: Point): [from: number, to: number] {
  const starts = lines.map(({ origin }) => dot(origin, along));
  return [Math.min(...starts), Math.max(...lines.map(({ width }, index) => (starts[index] ?? 0) + width))];
}

/** How wide a paragraph of one line can grow: up to the next text beside it, or to the margin of the page. */
export function roomBeside(block: TextBlock, blocks: readonly TextBlock[], [x1, y1, x2, y2]: Rect) {
  const { along, down } = directionsOf(block);
  const [from, to] = extentOf(block, along);
  const line = dot(block.lines[0]?.origin ?? [0, 0], down);
  const others = blocks.filter(({ key, angle }) => key !== block.key && Math.abs(angle - block.angle) < 1);
  const beside = others.filter(({ lines }) =>
    lines.some(({ origin }) => Math.abs(dot(origin, down) - line) < block.fontSize),
  );
  const next = beside.map(other => extentOf(other, along)[0]).filter(start => start > to - block.fontSize / 2);

  const corners = [
    [x1, y1],
    [x2, y1],
    [x1, y2],
    [x2, y2],
  ] as const;
  const edges = corners.map(corner => dot(corner, along));
  const margin = Math.min(...[block, ...others].map(other => extentOf(other, along)[0])) - Math.min(...edges);
  const end = Math.min(Math.max(...edges) - Math.max(margin, 0), ...next.map(start => start - block.fontSize / 2));
  return Math.max(to, end) - from;
}
