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

/** How far the lines of a paragraph can grow, in points, and to which side. */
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
  const lines = stretches(block);
  const [first] = lines;
  if (!first) return { align: 'left', width: 0 };
  const edges = (side: keyof Stretch) => lines.map(line => line[side]);
  const [from, to] = [Math.min(...edges('from')), Math.max(...edges('to'))];
  const own = { from, to, low: Math.min(...edges('low')), high: Math.max(...edges('high')) };
  const isOne = lines.length === 1;
  if (!isOne && block.align !== 'left') return { align: block.align, width: to - from };
  const room = roomAmong(own, others.flatMap(stretches), extentOfPage(view, along), block.fontSize);
  if (isOne) {
    const middle = (from + to) / 2;
    // Another text goes on in the same line: this one is not wrapped.
    if (room.next !== undefined && room.align !== 'right') return { align: 'left', width: Infinity };
    if (room.align === 'center') return { ...room, width: 2 * Math.min(middle - room.from, room.to - middle) };
    if (room.align === 'right') return { ...room, width: to - room.from };
  }
  const right = isOne
    ? Math.max(room.column, Math.min(room.to, room.column + 3 * block.fontSize))
    : Math.max(to, Math.min(room.usual ?? Infinity, room.column, wrappedAt(block, lines)));
  return { align: 'left', width: right - from };
}

/** A line that was wrapped had no room for the first word of the next one. */
function wrappedAt({ flowText, lines }: TextBlock, stretches: readonly Stretch[]): number {
  const ends = lines.slice(1).flatMap(({ text, width }, index) => {
    const [word = ''] = /^\S*/.exec(text) ?? [];
    const isWrapped = !flowText.includes(`\n${text.trimEnd()}`);
    return isWrapped ? (stretches[index] as Stretch).to + (width * word.length) / text.length : [];
  });
  return Math.min(Infinity, ...ends);
}
