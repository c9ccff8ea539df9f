// The paragraphs of a page as they stand by themselves, before they make room for each other.
import { dot, moveRect, type Point, type Rect } from '../../geometry/geometry';
import type { TextEdit } from '../../text/edits/textEdit';
import type { TextBlock } from '../../text/lines/textBlocks';
import { type Extents, extentsAt } from './pushes';
import type { FlowingText } from './tableRows';

/** The edits of a page, and where each edited paragraph would stand if nothing pushed it: by its key. */
export interface EditedText {
  edits: readonly TextEdit[];
  boxes: ReadonlyMap<string, Rect>;
}

/** Of its line spacing: the letters of a font reach a little lower than those that are printed. */
export const LEAST_GROWTH = 0.35;

/** A text has as many lines, each so many times as long as its letters are high. */
const [TEXT_LINES, TEXT_WIDTH] = [3, 10];

export interface Standing extends FlowingText {
  block: TextBlock;
  grown: number;
  /** As it was before it grew. */
  printed: Extents;
}

export function standing(blocks: readonly TextBlock[], { edits, boxes }: EditedText): Standing[] {
  const byKey = new Map(edits.map(edit => [edit.id, edit]));
  return blocks.map(block => {
    const edit = byKey.get(block.key);
    const { key, angle, lineSpacing: spacing, lines, fontSize } = block;
    const offset = edit?.offset ?? [0, 0];
    const place = extentsAt(moveRect(block.bbox, offset), angle);
    const { spaceBefore: before = 0, spaceAfter: after = 0 } = edit?.style ?? {};
    const box = boxes.get(key);
    const now = edit?.text !== '' && box && extentsAt(box, angle);
    const growth = now ? place.perp[0] - Math.max(0, before) - now.perp[0] : 0;
    const grown = Math.abs(growth) > LEAST_GROWTH * spacing ? growth : 0;
    // A heading may have become as wide as the table below it.
    const along =
      now && grown
        ? ([Math.min(place.along[0], now.along[0]), Math.max(place.along[1], now.along[1])] as const)
        : place.along;
    const up = downAt(angle, -1);
    const [last = place.perp[0]] = lines.slice(-1).map(({ origin }) => dot(origin, up) + dot(offset, up));
    const isText = lines.length >= TEXT_LINES && place.along[1] - place.along[0] > TEXT_WIDTH * fontSize;
    return {
      block,
      key,
      ...place,
      along,
      printed: place,
      before: Math.max(0, before),
      after,
      grown,
      base: last,
      spacing,
      ...(isText && { isText }),
      ...(edit?.text === '' && { isGone: true as const }),
    };
  });
}

export const sameAngle = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180) < 0.5;

/** In page space, along the paragraph's own lines. */
export const downwards = ({ angle }: TextBlock, length: number) => downAt(angle, length);

/** Down a page that is read at this angle. */
export function downAt(angle: number, length: number): Point {
  const turn = (angle * Math.PI) / 180;
  return [Math.sin(turn) * length, -Math.cos(turn) * length];
}

/** With the room that it takes since it has grown. */
export function extended(rect: Rect, block: TextBlock, grown: number): Rect {
  const [x1, y1, x2, y2] = moveRect(rect, downwards(block, grown));
  return [Math.min(rect[0], x1), Math.min(rect[1], y1), Math.max(rect[2], x2), Math.max(rect[3], y2)];
}
