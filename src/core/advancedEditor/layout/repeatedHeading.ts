// A table that goes on on the next page has its heading there again: rows that come to that page stand below it.
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { middleOf } from './drawnAround';
import { bodyOf, type FramedPage } from './pageJoint';
import { type Extents, extentsAt } from './pushes';
import { type Rules, rulesOf } from './tableRows';

type Row = (Extents & { block: TextBlock })[];

/** In points. */
const SAME_PLACE = 3;

/** From the top, what stands side by side in this area. */
function rowsIn({ blocks, geom }: FramedPage, area: Rect): Row[] {
  const rows: Row[] = [];
  const texts = blocks.filter(({ bbox, flowText }) => flowText.trim() && isInRect(centerOf(bbox), area));
  const placed = texts.map(block => ({ block, ...extentsAt(block.bbox, geom.rotation) }));
  for (const text of placed.sort((a, b) => b.perp[1] - a.perp[1])) {
    const row = rows.at(-1);
    if (row?.some(({ perp }) => perp[0] < text.perp[1] - SAME_PLACE)) row.push(text);
    else rows.push([text]);
  }
  return rows;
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

/** The first rows of a table. */
function headingOf({ rect, shapes }: PrintedDrawing, rows: readonly Row[], count: number, { rotation }: PageGeom) {
  const [texts, below] = [rows.slice(0, count), rows.slice(count)].map(part => part.flat().map(({ block }) => block));
  const end = endOfHeading(texts ?? [], rulesOf(shapes, rotation), below ?? [], rotation);
  return { texts: texts ?? [], height: extentsAt(rect, rotation).perp[1] - end };
}

/** What stands above the rows of a table with which the text of a page begins: it recurs on other pages, as a header does. */
export function headingInFrame({
  blocks,
  drawings,
  frame,
  geom,
}: FramedPage): { keys: ReadonlySet<string>; top: number } | undefined {
  const isIn =
    ({ rect }: PrintedDrawing) =>
    (block: TextBlock) =>
      isInRect(centerOf(block.bbox), rect);
  const [own, others] = [true, false].map(is =>
    blocks.filter(({ key, flowText }) => flowText.trim() && frame.texts.has(key) === is),
  );
  const isHigh = ({ bbox }: TextBlock) =>
    extentsAt(bbox, geom.rotation).perp[0] > middleOf(extentsAt(geom.view, geom.rotation));
  const table = drawings.find(
    drawing => own?.some(block => isHigh(block) && isIn(drawing)(block)) && others?.some(isIn(drawing)),
  );
  if (!table) return undefined;
  const top = extentsAt(geom.view, geom.rotation).perp[1] - extentsAt(table.rect, geom.rotation).perp[1];
  return { keys: new Set(own?.filter(isIn(table)).map(({ key }) => key)), top };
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
