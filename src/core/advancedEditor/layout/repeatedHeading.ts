// A table that goes on on the next page has its heading there again: rows that come to that page stand below it.
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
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
  /** How far down it reaches there, from the top of the page. */
  end: number;
}

/** Nothing where the next page doesn't begin with the heading of a table of this one. */
export function repeatedHeading(page: FramedPage, next: FramedPage): RepeatedHeading | undefined {
  const [first] = bodyOf(next);
  const table = next.drawings.find(({ rect, shapes }) => shapes && first && isInRect(centerOf(first.block.bbox), rect));
  if (!table) return undefined;
  const rows = rowsIn(next, table.rect);
  const repeated = page.drawings.map(({ rect }) => {
    const above = rowsIn(page, rect);
    return Math.max(
      0,
      rows.findIndex((row, at) => !isSame(row, above[at])),
    );
  });
  const count = Math.max(0, ...repeated);
  if (!count) return undefined;
  const [heading, below] = [rows.slice(0, count), rows.slice(count)].map(part => part.flat().map(({ block }) => block));
  const { view, rotation } = next.geom;
  const end = endOfHeading(heading ?? [], rulesOf(table.shapes, rotation), below ?? [], rotation);
  return { keys: new Set(heading?.map(({ key }) => key)), end: extentsAt(view, rotation).perp[1] - end };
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
