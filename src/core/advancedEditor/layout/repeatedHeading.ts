// A table that goes on on the next page has its heading there again: rows that come to that page stand below it.
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { highOf, lowOf } from './columns';
import { bodyOf, type FramedPage } from './pageJoint';
import { type Extents, extentsAt } from './pushes';
import { type Rules, rulesOf } from './tableRows';
import { textRows } from './textRows';

type Row = (Extents & { block: TextBlock })[];

/** In points. */
const SAME_PLACE = 3;

/** From the top, what stands side by side in this area. */
function rowsIn({ blocks, geom }: FramedPage, area: Rect): Row[] {
  const texts = blocks.filter(({ bbox, flowText }) => flowText.trim() && isInRect(centerOf(bbox), area));
  return textRows(texts.map(block => ({ block, ...extentsAt(block.bbox, geom.rotation) })));
}

const isSame = (a: Row, b: Row | undefined) =>
  a.length === b?.length &&
  a.every(({ block, along }) =>
    b.some(other => other.block.flowText === block.flowText && Math.abs(other.along[0] - along[0]) < SAME_PLACE),
  );

export interface RepeatedHeading {
  /** Its texts on the next page. */
  keys: ReadonlySet<string>;
  /** Where its table begins there, and how far down it reaches, from the top of the page. */
  top: number;
  end: number;
  /** The first one, on the page before. */
  first: FirstHeading;
}

export interface FirstHeading {
  texts: readonly TextBlock[];
  /** How far down it reaches, from the top of its table. */
  height: number;
}

/** Nothing where the next page doesn't begin with the heading of a table of this one. */
export function repeatedHeading(page: FramedPage, next: FramedPage): RepeatedHeading | undefined {
  const [first] = bodyOf(next);
  const table = next.drawings.find(({ rect, shapes }) => shapes && first && isInRect(centerOf(first.block.bbox), rect));
  if (!table) return undefined;
  const rows = rowsIn(next, table.rect);
  const repeated = page.drawings.map(drawing => {
    const above = rowsIn(page, drawing.rect);
    const count = Math.max(
      0,
      rows.findIndex((row, at) => !isSame(row, above[at])),
    );
    return { drawing, above, count, low: extentsAt(drawing.rect, page.geom.rotation).perp[0] };
  });
  // Of several tables with one heading, the last one goes on.
  const [last] = repeated.sort((a, b) => b.count - a.count || a.low - b.low);
  if (!last?.count) return undefined;
  const heading = headingOf(table, rows, last.count, next.geom);
  const { texts, height } = headingOf(last.drawing, last.above, last.count, page.geom);
  const top = extentsAt(next.geom.view, next.geom.rotation).perp[1] - extentsAt(table.rect, next.geom.rotation).perp[1];
  return {
    keys: new Set(heading.texts.map(({ key }) => key)),
    top,
    end: top + heading.height,
    first: { texts, height },
  };
}

/** Where the heading of a table stands on a page, and where the rows below it begin, from the top of the page. */
export interface HeadingPlace {
  /** Its texts. */
  keys: ReadonlySet<string>;
  top: number;
  end: number;
  rows: number;
  /** Between two of these, from letters to letters. */
  gap: number;
}

/** So many rows: the title of a page may stand above. */
const MOST_ABOVE = 3;

/** Between header and footer, with the heading of a table that all pages have. */
function rowsOfText(page: FramedPage) {
  const { blocks, feet, frame, geom } = page;
  const isText = ({ key, bbox }: TextBlock) =>
    !feet.has(key) && frame.inside.some(area => isInRect(centerOf(bbox), area));
  return rowsIn({ ...page, blocks: blocks.filter(isText) }, geom.view);
}

/**
 * The heading of a table, with rules or without, that `next` has at its top and the page before it too. Nothing where the text
 * of `last` doesn't end in rows below the same heading.
 */
export function headingAtTop(page: FramedPage, next: FramedPage, last: FramedPage): HeadingPlace | undefined {
  const { view, rotation } = next.geom;
  const rows = rowsOfText(next);
  const before = rowsIn(page, page.geom.view);
  const isRepeated = (row: Row) => row.length > 1 && before.some(other => isSame(row, other));
  const first = rows.slice(0, MOST_ABOVE).findIndex(isRepeated);
  const own = rows.slice(Math.max(0, first));
  const count = own.findIndex(row => !isRepeated(row));
  const [heading, below, second] = [own.slice(0, count).flat(), own[count], own[count + 1]];
  const ending = rowsOfText(last);
  const from = ending.findLastIndex(row => !!own[0] && isSame(row, own[0]));
  const endsInRows = from >= 0 && ending.slice(from).every(({ length }) => length > 1);
  if (first < 0 || !below || !heading.length || !endsInRows) return undefined;
  const [high, low] = [highOf(heading), highOf(below)];
  const table = next.drawings.find(
    ({ rect, shapes }) => shapes && heading.every(({ block }) => isInRect(centerOf(block.bbox), rect)),
  );
  const edges = table ? extentsAt(table.rect, rotation).perp[1] : high;
  const texts = (row: Row) => row.map(({ block }) => block);
  const hasRows = !!table && texts(below).every(({ bbox }) => isInRect(centerOf(bbox), table.rect));
  const end = endOfHeading(texts(heading), rulesOf(table ?? {}, rotation), texts(below), rotation);
  const top = extentsAt(view, rotation).perp[1];
  return {
    keys: new Set(heading.map(({ block }) => block.key)),
    ...{ top: top - Math.max(high, edges) - 1, end: top - end, rows: top - (hasRows ? end : low) },
    gap: second ? Math.max(0, lowOf(below) - highOf(second)) : 0,
  };
}

/** The first rows of a table. */
function headingOf(table: PrintedDrawing, rows: readonly Row[], count: number, { rotation }: PageGeom) {
  const [texts, below] = [rows.slice(0, count), rows.slice(count)].map(part => part.flat().map(({ block }) => block));
  const end = endOfHeading(texts ?? [], rulesOf(table, rotation), below ?? [], rotation);
  return { texts: texts ?? [], height: extentsAt(table.rect, rotation).perp[1] - end };
}

/** The heading of the table with which the text of a page begins, where it is taken for a header: other pages have it there, too. */
export function headingInFrame(page: FramedPage): Pick<RepeatedHeading, 'keys' | 'top'> | undefined {
  const { frame, geom } = page;
  const isHeader = (row: Row) => row.every(({ block }) => frame.texts.has(block.key));
  for (const table of page.drawings) {
    const { rect } = table;
    const rows = rowsIn(page, rect);
    const count = rows.findIndex(row => !isHeader(row));
    const [last, first] = [rows[count - 1], rows[count]];
    // Others are frames around the page, or around its header.
    if (!last || !first || last.length < 2 || first.length < 2) continue;
    const [low, high] = [lowOf(last), highOf(first)];
    const isParted = rulesOf(table, geom.rotation).across.some(
      ({ perp }) => perp[0] > high - SAME_PLACE && perp[1] < low + SAME_PLACE,
    );
    if (!isParted) continue;
    const keys = new Set(rows.slice(0, count).flatMap(row => row.map(({ block }) => block.key)));
    return { keys, top: extentsAt(geom.view, geom.rotation).perp[1] - extentsAt(rect, geom.rotation).perp[1] };
  }
  return undefined;
}

/** Between a heading and the rows below it, under the rule that parts them. */
export function endOfHeading(
  heading: readonly TextBlock[],
  { across }: Rules,
  below: readonly TextBlock[],
  angle: number,
) {
  const low = Math.min(...heading.map(({ bbox }) => extentsAt(bbox, angle).perp[0]));
  const highest = Math.max(
    ...below.flatMap(({ bbox }) => {
      const { perp } = extentsAt(bbox, angle);
      return perp[1] < low + SAME_PLACE ? perp[1] : [];
    }),
  );
  const between = across.flatMap(({ perp }) =>
    perp[1] < low + SAME_PLACE && perp[0] > highest - SAME_PLACE ? perp[0] : [],
  );
  return between.length ? Math.min(...between) - 0.1 : (low + Math.max(highest, low - SAME_PLACE)) / 2;
}
