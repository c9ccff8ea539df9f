import { dot, type Rect } from '../../../core/geometry/geometry';
import { extentOf, type Room, roomAmong } from '../../../core/text/edits/lines/room';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { Stretch } from '../../../core/text/lines/pageLines';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { directionsOf } from './textPlace';
import { changedLines } from './textRows';

/** How far the lines of a paragraph can grow, in points, and to which side. */
export interface LineRoom {
  align: Room['align'];
  width: number;
}

/** Of the lines that an edit changes; the others stay as they are. */
export function roomBeside(block: TextBlock, edit: TextEdit, blocks: readonly TextBlock[], view: Rect): LineRoom {
  const { along, down } = directionsOf(block);
  const stretches = ({ lines, fontSize }: TextBlock): Stretch[] =>
    lines.map(({ origin, width }) => {
      const [from, base] = [dot(origin, along), -dot(origin, down)];
      return { from, to: from + width, low: base - 0.21 * fontSize, high: base + 0.72 * fontSize };
    });
  const others = blocks.filter(({ key, angle }) => key !== block.key && Math.abs(angle - block.angle) < 1);
  const all = stretches(block);
  const { first, after } = changedLines(block, edit);
  const lines = all.slice(first, after);
  if (!lines.length) return { align: 'left', width: 0 };
  const edges = (side: keyof Stretch) => lines.map(line => line[side]);
  const [from, to] = [Math.min(...edges('from')), Math.max(...edges('to'))];
  const own = { from, to, low: Math.min(...edges('low')), high: Math.max(...edges('high')) };
  const isOne = lines.length === 1;
  const left = Math.min(...all.map(line => line.from));
  const isLeft = block.align === 'left' || (isOne && block.align === 'justify');
  if (all.length > 1 && !isLeft) return { align: block.align, width: to - left };
  const around = [...others.flatMap(stretches), ...all.slice(0, first), ...all.slice(after)];
  const room = roomAmong(own, around, extentOf(view, along), block.fontSize);
  // Another text goes on in the same line: this one is not wrapped.
  if (isOne && room.next !== undefined && room.align !== 'right') return { align: 'left', width: Infinity };
  if (all.length === 1) {
    const middle = (from + to) / 2;
    if (room.align === 'center') return { ...room, width: 2 * Math.min(middle - room.from, room.to - middle) };
    if (room.align === 'right') return { ...room, width: to - room.from };
  }
  const right = isOne
    ? Math.max(room.column, Math.min(room.to, room.column + 3 * block.fontSize))
    : Math.max(to, Math.min(room.usual ?? Infinity, room.column, wrappedAt(block, all)));
  return { align: 'left', width: right - left };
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
