// Rules, fills and pictures of the page among its text: tables move as one, and an underline goes with its paragraph.
import { centerOf, inflate, isInRect, type Point, type Rect, shareInside } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import { fromTop } from './columns';
import { type Extents, type ParagraphExtents, paragraphPushes } from './pushes';
import { type FlowingText, type GrownRow, type Rules, settleTable } from './tableRows';
import type { TextOfRule } from './textOfRule';

/** Where a drawing stands, by how much the text had pushed it when the editor was opened, and which paragraphs are its own. */
export interface FlowingDrawing extends Extents {
  key: string;
  drawing: PrintedDrawing;
  pushedBefore: number;
  /** How far it had gone to another column by then. All lengths are those of a file that has it there. */
  aside?: Point;
  rules: Rules;
  /** The paragraphs in it. */
  inside: ReadonlySet<string>;
  /** The one that it lies on or stands beside. */
  on?: string;
  goesWith?: TextOfRule;
  /** The text flows on it as it does on the page. */
  isGround?: true;
  /** A table whose heading stays: what is above it makes room between that and the rows below this height. */
  opensAt?: number;
  /** Rows from the page before come to stand in it above those below this height. */
  comers?: GrownRow;
  /** It is no drawing of the page, but a table that was added to it: by so much that has become higher. */
  added?: { grown: number; canPart: boolean };
}

/** Whether it takes a place of its own among the text. */
export const flowsAlone = ({ on, isGround }: FlowingDrawing) => on === undefined && !isGround;

/** In points: letters reach over the rule below them, and rules over the letters. */
const MARGIN = 2;

const THIN = 3;

const heightOf = ([, y1, , y2]: Rect) => y2 - y1;

/** What a drawing belongs to, or what belongs to it. Nothing for a line under words: whoever moves these takes it along. */
export function textOf(
  { rect }: PrintedDrawing,
  blocks: readonly TextBlock[],
): Pick<FlowingDrawing, 'inside' | 'on'> | undefined {
  const around = inflate(rect, MARGIN);
  const inside = blocks.filter(({ bbox }) => isInRect(centerOf(bbox), around) && shareInside(bbox, around) > 0.7);
  if (inside.length) return { inside: new Set(inside.map(({ key }) => key)) };
  const thick = inflate(rect, 0.1);
  const under = blocks.find(({ bbox }) => shareInside(thick, inflate(bbox, MARGIN)) > 0.6);
  // Between words it may stand for a sign, such as « _ ».
  if (heightOf(rect) <= THIN && under?.spans.some(({ underline, strike }) => underline || strike)) return undefined;
  // The mark of a list item.
  const isSmall = (block: TextBlock) => heightOf(rect) < block.fontSize && rect[2] - rect[0] < 2 * block.fontSize;
  const beside = blocks.find(
    block => isSmall(block) && rect[3] <= block.bbox[3] + MARGIN && rect[1] >= block.bbox[1] - MARGIN,
  );
  const on = (under ?? beside)?.key;
  return { inside: new Set(), ...(on !== undefined && { on }) };
}

/** How far texts and drawings are pushed, by their keys, and the rows that have grown in the drawings. */
export interface PushesAround {
  pushes: ReadonlyMap<string, number>;
  rows: ReadonlyMap<string, readonly GrownRow[]>;
}

/** A line between two columns. */
export const isSeparator = ({ along: [from, to], perp: [low, high], inside }: FlowingDrawing) =>
  !inside.size && to - from <= THIN && high - low > 10 * THIN;

/** The ends of a separator move by themselves. */
export const middleOf = ({ perp: [low, high] }: Extents) => (low + high) / 2;

function withComers(
  { pushes, rows }: ReturnType<typeof settleTable>,
  texts: readonly FlowingText[],
  { comers }: FlowingDrawing,
): ReturnType<typeof settleTable> {
  if (!comers) return { pushes, rows };
  const { low, by } = comers;
  const below = texts.filter(text => middleOf(text) < low);
  return {
    pushes: new Map([...pushes, ...below.map(({ key }) => [key, (pushes.get(key) ?? 0) + by] as const)]),
    rows: [comers, ...rows],
  };
}

/** As `paragraphPushes`, for the drawings among them too, which have keys of their own. */
export function pushesAround(
  paragraphs: readonly FlowingText[],
  drawings: readonly FlowingDrawing[],
  page?: Parameters<typeof paragraphPushes>[1],
): PushesAround {
  const apart = drawings.filter(flowsAlone);
  const contained = new Set(apart.flatMap(({ inside }) => [...inside]));
  const tables = new Map(
    apart.map(drawing => {
      const own = paragraphs.filter(({ key }) => drawing.inside.has(key));
      const { added } = drawing;
      const grown = added?.grown && { pushes: new Map(), rows: [{ low: middleOf(drawing), by: added.grown }] };
      return [
        drawing.key,
        own.length ? withComers(settleTable(own, drawing), own, drawing) : grown || undefined,
      ] as const;
    }),
  );
  const units: ParagraphExtents[] = [
    ...paragraphs.filter(({ key }) => !contained.has(key)),
    ...apart
      .filter(drawing => !isSeparator(drawing))
      .map(({ key, along, perp: [low, high] }) => ({
        key,
        along,
        perp: [low, Math.max(low, high - MARGIN)] as const,
        before: 0,
        after: 0,
        grown: tables.get(key)?.rows.reduce((sum, { by }) => sum + by, 0) ?? 0,
      })),
  ];
  const outer = paragraphPushes(units, page);
  const pushes = new Map(outer);
  const rows = new Map<string, readonly GrownRow[]>();
  for (const [key, table] of tables) {
    if (table?.rows.length) rows.set(key, table.rows);
    for (const [text, push] of table?.pushes ?? []) pushes.set(text, push + (outer.get(key) ?? 0));
  }
  for (const { key, opensAt: low } of apart) {
    const by = outer.get(key) ?? 0;
    if (low === undefined || !by) continue;
    rows.set(key, [{ low, by }, ...(rows.get(key) ?? [])]);
    pushes.delete(key);
  }
  for (const line of apart.filter(isSeparator)) {
    const beside = fromTop(units.filter(({ perp }) => perp[0] < line.perp[1] && perp[1] > line.perp[0]));
    const ends = beside.map(({ key, grown = 0 }) => (outer.get(key) ?? 0) + grown);
    const top = outer.get(beside[0]?.key ?? '') ?? 0;
    const by = Math.max(top, ...ends) - top;
    pushes.set(line.key, top);
    if (by) rows.set(line.key, [{ low: middleOf(line), by }]);
  }
  return { pushes, rows };
}
