// What no longer fits in a column of text goes to the top of the next one.
import type { Point } from '../../geometry/geometry';
import { endsSentence } from '../../text/lines/pageLines';
import type { TextBlock } from '../../text/lines/textBlocks';
import { bandsOf, bandsWithColumns, columnsOf, fromTop, highOf, lowOf, type Standing, sharesColumn } from './columns';
import type { Extents } from './pushes';
import { LEAST_GROWTH } from './standing';

/** A paragraph where it stands now, or a table or picture without one. */
export interface ColumnItem extends Standing {
  key: string;
  block?: TextBlock;
  /** From one line to the next. */
  spacing?: number;
  grown?: number;
  /** Where it stood before anything was changed. */
  printed: Extents;
}

export interface NextColumns {
  /** How far everything goes that changes its column: along the lines, and down. */
  moves: ReadonlyMap<string, Point>;
  /** What of that column comes to stand below each of them. */
  above: ReadonlyMap<string, string>;
  /** How far what is in that column goes down for it, and what stands below the columns. */
  pushes: ReadonlyMap<string, number>;
}

/** What stands on one line in a column. */
interface Row extends Pick<Extents, 'perp'> {
  items: readonly ColumnItem[];
  /** The first text of it, if any. */
  text: ColumnItem | undefined;
}

const rowsOf = (column: readonly ColumnItem[]) =>
  bandsOf(column).map(
    (items): Row => ({ items, perp: [lowOf(items), highOf(items)], text: items.find(({ block }) => block) }),
  );

/** In points: columns of one text are equally wide. */
const SAME_WIDTH = 5;
/** Between two paragraphs of which the page has no example, in lines. */
const USUAL_GAP = 0.4;

const looksLike = ({ text: a }: Row, { text: b }: Row) =>
  a?.block && b?.block
    ? a.block.bold === b.block.bold && Math.abs(a.block.fontSize - b.block.fontSize) < 0.1
    : !a === !b;

/** As the columns have it between two such paragraphs, else between any. */
function gapBelow(row: Row, next: Row, columns: readonly (readonly Row[])[]) {
  const gaps = columns.flatMap(rows =>
    rows.flatMap((above, at) => {
      const below = rows[at + 1];
      return below && looksLike(above, row) && looksLike(below, next) ? above.perp[0] - below.perp[1] : [];
    }),
  );
  return gaps.length ? Math.min(...gaps) : USUAL_GAP * (row.text?.spacing ?? next.text?.spacing ?? 0);
}

/** The parts of a paragraph that began at the foot of a column are its lines again. */
function gapWithin({ text: above }: Row, { text: below }: Row) {
  if (!above?.block || !below?.block || below.grown) return undefined;
  if (endsSentence(above.block.flowText) || !/^\p{Ll}/u.test(below.block.flowText)) return undefined;
  const { lineSpacing } = below.block.lines.length > 1 ? below.block : above.block;
  return below.block.lines.length * lineSpacing - (below.perp[1] - below.perp[0]);
}

/** In points. */
const LARGER = 0.5;
/** Such headings can look as the text does. */
export const NEW_PART =
  /^\W*(?:annexe|appendi|anhang|anlage|anexo|chapitre|chapter|kapitel|cap[ií]tulo|partie|titre|article)\b/i;

const isCapital = ({ flowText }: TextBlock) => /\p{Lu}{3}/u.test(flowText) && flowText === flowText.toUpperCase();

/** The headings right above something: they go along, rather than stay alone. */
export function headingsAbove<Item extends Extents & { block?: TextBlock }>(
  items: readonly Item[],
  first: Item,
): Item[] {
  const isHeading = ({ block }: Item) =>
    !!block &&
    ((first.block && block.fontSize > first.block.fontSize + LARGER) ||
      (block.bold && !first.block?.bold) ||
      (isCapital(block) && !(first.block && isCapital(first.block))) ||
      (NEW_PART.test(block.flowText) && /\s\S/.test(block.flowText))) &&
    block.lines.length < 3 &&
    !/[.,;]\s*$/.test(block.flowText);
  const column = fromTop(items.filter(item => sharesColumn(item, first)));
  const higher = column.slice(0, column.indexOf(first));
  return higher.slice(higher.findLastIndex(item => !isHeading(item)) + 1);
}

/** From above, what has no room in its column, with the headings of that. What can't leave it keeps its foot, below the others. */
function rowsOver(
  column: readonly ColumnItem[],
  limitOf: (item: ColumnItem) => number,
  canMove: (item: ColumnItem) => boolean,
): Row[] {
  const rows = rowsOf(column);
  const moving = new Set<Row>();
  let [floor, first] = [-Infinity, rows.length];
  for (const [at, row] of [...rows.entries()].reverse()) {
    const [low, high] = row.perp;
    const end = Math.max(floor, ...row.items.map(limitOf));
    const isOver = low < end - 0.5;
    if (row.items.every(canMove)) moving.add(row);
    else if (isOver) floor = end + high - low - LEAST_GROWTH * (row.text?.spacing ?? 0);
    if (isOver && moving.has(row)) first = at;
  }
  const [top] = rows[first]?.items ?? [];
  const headings = top ? headingsAbove(column, top) : [];
  return rows.filter((row, at) => moving.has(row) && (at >= first || row.items.some(item => headings.includes(item))));
}

/** Tables may reach beyond the text around them. */
const leftOf = (column: readonly ColumnItem[]) =>
  Math.min(...column.flatMap(({ block, along }) => (block ? along[0] : [])));

const movedBy = (item: ColumnItem, aside: number, down: number): ColumnItem => ({
  ...item,
  along: [item.along[0] + aside, item.along[1] + aside],
  perp: [item.perp[0] - down, item.perp[1] - down],
});

/** Nothing where all of it fits, or where there is no other column. `canMove` tells what isn't part of something else. */
export function intoNextColumns(
  items: readonly ColumnItem[],
  limitOf: (item: ColumnItem) => number,
  canMove: (item: ColumnItem) => boolean,
): NextColumns | undefined {
  if (!items.some(item => item.perp[0] < limitOf(item) - 0.5)) return undefined;
  const moves = new Map<string, Point>();
  const above = new Map<string, string>();
  const pushes = new Map<string, number>();
  const asPrinted = items.map(item => ({ item, isText: !!item.isText, ...item.printed }));
  /** By how much the columns have become longer, for what stands below them. */
  let longer = 0;
  for (const printed of bandsWithColumns(asPrinted)) {
    const band = printed.map(side => side.map(({ item }) => item));
    if (longer) for (const { key } of band.flat()) pushes.set(key, longer);
    const columns = band.length < 2 ? band : band.flatMap(textColumns);
    if (columns.length < 2 || moves.size || !columns.every(column => column.some(({ isText }) => isText))) continue;
    const goesOn = columns.map((column, at) => isOneText(column, columns[at + 1] ?? []));
    for (let at = 0; at + 1 < columns.length; at++) {
      const [column, next] = columns.slice(at, at + 2) as [ColumnItem[], ColumnItem[]];
      const [over, rows] = [rowsOver(column, limitOf, canMove), rowsOf(next)];
      const [first] = rows;
      const [key] = first?.items.map(item => item.key) ?? [];
      if (!first || key === undefined || !over.length || !goesOn[at]) continue;
      const aside = leftOf(next) - leftOf(column);
      const known = [rowsOf(column), rows];
      let top = first.perp[1];
      const arrived: ColumnItem[] = [];
      for (const [rank, row] of over.entries()) {
        const down = row.perp[1] - top;
        for (const item of row.items) {
          const [along, lower] = moves.get(item.key) ?? [0, 0];
          moves.set(item.key, [along + aside, lower + down]);
          above.set(item.key, key);
          arrived.push(movedBy(item, aside, down));
        }
        const below = over[rank + 1];
        const gap = below ? gapBelow(row, below, known) : (gapWithin(row, first) ?? gapBelow(row, first, known));
        top -= row.perp[1] - row.perp[0] + gap;
      }
      const push = first.perp[1] - top;
      for (const { key } of next) pushes.set(key, push);
      // What it then has no room for goes on to the one after it.
      columns[at + 1] = [...arrived, ...next.map(item => movedBy(item, 0, push))];
    }
    if (moves.size) longer = Math.max(0, lowOf(band.flat()) - lowOf(columns.at(-1) ?? []));
  }
  return moves.size ? { moves, above, pushes } : undefined;
}

type PrintedItem = Omit<ColumnItem, 'key'>;

const widthOf = (column: readonly PrintedItem[]) =>
  Math.max(...column.flatMap(({ block, printed: { along } }) => (block ? along[1] - along[0] : [])));

/** Of the width of a column: a line that is shorter is the last of its paragraph. */
const FULL_LINE = 0.85;
/** In lines: texts that stand side by side, such as two addresses, are no higher. */
const SHORT = 25;
/** In lines: where a column has so much room left, the next one doesn't go on with its text. */
const ROOM = 4;

/** Whether a text goes on from one column to the next, rather than that two stand side by side. */
export function isOneText(column: readonly PrintedItem[], next: readonly PrintedItem[]): boolean {
  const width = widthOf(column);
  if (!(Math.abs(width - widthOf(next)) < SAME_WIDTH)) return false;
  const [rows, others] = [column, next].map(items => bandsOf(items.map(item => ({ ...item, ...item.printed }))));
  const [last, first] = [rows?.at(-1), others?.[0]];
  const [above, below] = [last, first].map(row => row?.find(({ block }) => block)?.block);
  if (!rows || !others || !last || !above || !below) return true;
  const isFull = (above.lines.at(-1)?.width ?? 0) > FULL_LINE * width;
  const isOpen = !endsSentence(above.flowText) && !above.flowText.includes('\n');
  if (isOpen && (isFull || /^\p{Ll}/u.test(below.flowText))) return true;
  const all = [...rows, ...others].flat();
  if (highOf(all) - lowOf(all) > SHORT * above.lineSpacing) return true;
  return (rows.length > 1 || others.length > 1) && lowOf(last) - lowOf(all) < ROOM * above.lineSpacing;
}

/** What stands on one side of a gutter can be several columns. */
export function textColumns<Text extends Standing>(side: Text[]): Text[][] {
  const columns = columnsOf(side);
  return columns.every(column => column.some(({ isText }) => isText)) ? columns : [side];
}
