// Rules, fills and pictures of the page among its text: tables move as one, and an underline goes with its paragraph.
import { centerOf, inflate, isInRect, type Rect, shareInside } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import { type Piece, pushedTogether } from './linePieces';
import { type Extents, type ParagraphExtents, paragraphPushes } from './pushes';

/** Where a drawing stands, by how much the text had pushed it when the editor was opened, and which paragraphs are its own. */
export interface FlowingDrawing extends Extents {
  key: string;
  drawing: PrintedDrawing;
  pushedBefore: number;
  /** The paragraphs in it. */
  inside: ReadonlySet<string>;
  /** The one that it lies on or stands beside. */
  on?: string;
}

/** In points: letters reach over the rule below them, and rules over the letters. */
const MARGIN = 2;

const THIN = 3;

const heightOf = ([, y1, , y2]: Rect) => y2 - y1;

/** What a drawing belongs to, or what belongs to it. Nothing for a line under a text: whoever moves that takes it along. */
export function textOf(
  { rect }: PrintedDrawing,
  blocks: readonly TextBlock[],
): Pick<FlowingDrawing, 'inside' | 'on'> | undefined {
  const around = inflate(rect, MARGIN);
  const inside = blocks.filter(({ bbox }) => isInRect(centerOf(bbox), around) && shareInside(bbox, around) > 0.7);
  if (inside.length) return { inside: new Set(inside.map(({ key }) => key)) };
  const thick = inflate(rect, 0.1);
  const under = blocks.find(({ bbox }) => shareInside(thick, inflate(bbox, MARGIN)) > 0.6);
  if (under && heightOf(rect) <= THIN) return undefined;
  // The mark of a list item.
  const isSmall = (block: TextBlock) => heightOf(rect) < block.fontSize && rect[2] - rect[0] < 2 * block.fontSize;
  const beside = blocks.find(
    block => isSmall(block) && rect[3] <= block.bbox[3] + MARGIN && rect[1] >= block.bbox[1] - MARGIN,
  );
  const on = (under ?? beside)?.key;
  return { inside: new Set(), ...(on !== undefined && { on }) };
}

/** As `paragraphPushes`, for the drawings among them too, which have keys of their own. */
export function pushesAround<Item extends Piece>(
  paragraphs: readonly Item[],
  drawings: readonly FlowingDrawing[],
): Map<string, number> {
  const apart = drawings.filter(({ on }) => on === undefined);
  const contained = new Set(apart.flatMap(({ inside }) => [...inside]));
  const within = new Map<string, ReadonlyMap<string, number>>();
  const groups = apart.map(({ key, along, perp: [low, high], inside }): ParagraphExtents => {
    const own = paragraphs.filter(paragraph => inside.has(paragraph.key));
    const pushes = new Map(pushedTogether(own, paragraphPushes));
    within.set(key, pushes);
    const lowest = own.map(({ key, perp, before, grown = 0 }) => perp[0] - before - (pushes.get(key) ?? 0) - grown);
    const top = Math.max(low, high - MARGIN);
    const last = Math.min(...own.map(({ perp }) => perp[0]));
    const after = Math.max(0, ...own.map(({ perp, after }) => (perp[0] < last + MARGIN ? after : 0)));
    return { key, along, perp: [low, top], before: 0, after, grown: low - Math.min(low, ...lowest) };
  });
  const free = paragraphs.filter(({ key }) => !contained.has(key));
  let all: ReadonlyMap<string, number> = new Map();
  const ofTexts = pushedTogether(free, joined => {
    all = paragraphPushes([...joined, ...groups]);
    return all;
  });
  const pushes = new Map([...all, ...ofTexts]);
  for (const { key, inside } of apart)
    for (const paragraph of inside) {
      const push = (pushes.get(key) ?? 0) + (within.get(key)?.get(paragraph) ?? 0);
      if (push) pushes.set(paragraph, push);
    }
  return pushes;
}
