import { dot, type Matrix, moveAlong, multiplyMatrices, type Point, type Rect } from '../../../core/document/geometry';
import { extentOf as extentOfPage, type Room, roomAmong, type Stretch } from '../../../core/text/edits/room';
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

/** How far a paragraph of one line can grow, in points, and to which side. */
export interface LineRoom {
  align: Room['align'];
  width: number;
}

export function roomBeside(block: TextBlock, blocks: readonly TextBlock[], view: Rect): LineRoom {
  const { along, down } = directionsOf(block);
  const stretches = ({ lines, fontSize }: TextBlock): Stretch[] =>
    lines.map(({ origin, width }) => {
      const [from, base] = [dot(origin, along), -dot(origin, down)];
      return { from, to: from + width, low: base - 0.21 * fontSize, high: base + 0.72 * fontSize };
    });
  const others = blocks.filter(({ key, angle }) => key !== block.key && Math.abs(angle - block.angle) < 1);
  const [own] = stretches(block);
  if (!own) return { align: 'left', width: 0 };
  const room = roomAmong(own, others.flatMap(stretches), extentOfPage(view, along), block.fontSize);
  const middle = (own.from + own.to) / 2;
  // Another text goes on in the same line: this one is not wrapped.
  if (room.next !== undefined) return { align: 'left', width: Infinity };
  if (room.align === 'center') return { ...room, width: 2 * Math.min(middle - room.from, room.to - middle) };
  if (room.align === 'right') return { ...room, width: own.to - room.from };
  return { ...room, width: Math.max(room.column, Math.min(room.to, room.column + 3 * block.fontSize)) - own.from };
}
