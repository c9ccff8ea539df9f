// Tables that no longer fit on their page: their rules and fills, for the next one.
import type { AddedShape } from '../../addedObjects/addedObject';
import { intersect, type Matrix, moveRect, type Rect, type Size, transformRect } from '../../geometry/geometry';
import type { PlainShape } from '../../pageObjects/plainShapes';
import type { ContinuedText, LeavingTable } from './continuation';
import type { PageFlow } from './pageFlow';

/** Upright as its page is seen, from the top left corner. */
export interface DrawnTable extends LeavingTable {
  area: Rect;
  shapes: readonly PlainShape[];
}

/** Where they would stand. */
export const leavingTables = ({ drawings }: Pick<PageFlow, 'drawings'>, toShown: Matrix): DrawnTable[] =>
  drawings.flatMap(({ rect, from, by, leaves, shapes = [] }) => {
    if (!leaves) return [];
    const shown = (box: Rect) =>
      transformRect(toShown, moveRect(box, [from[0] - rect[0] + by[0], from[1] - rect[1] + by[1]]));
    const area = shown(rect);
    return {
      area,
      top: area[1],
      bottom: area[3],
      shapes: shapes.map(shape => ({ ...shape, rect: shown(shape.rect) })),
    };
  });

/** The part of a table on one of the next pages. */
export interface TablePart {
  page: number;
  /** What of it is there, in the places from which it comes. */
  area: Rect;
  /** From there to here. */
  down: number;
}

/** A table that is longer than a page is parted where a text of it begins the next one. */
export function tableParts(table: DrawnTable, texts: readonly ContinuedText[]): TablePart[] {
  const own = texts.filter(({ of }) => of.table === table);
  const firsts = own.filter(({ page }, at) => own.findIndex(other => other.page === page) === at);
  const [left, top, right, bottom] = table.area;
  return firsts.map((first, at) => {
    const begins = at ? first.of.top : top - EDGE;
    const ends = firsts[at + 1]?.of.top ?? bottom + EDGE;
    return { page: first.page, area: [left - EDGE, begins, right + EDGE, ends], down: first.top - first.of.top };
  });
}

/** In points: half a rule lies beside the edge. */
const EDGE = 10;

/** For a page that begins at 0, 0. */
export const continuedShapes = (
  { shapes }: DrawnTable,
  { area, down }: TablePart,
  { height }: Size,
  id: string,
): AddedShape[] =>
  shapes.flatMap(({ rect, color, opacity }, at) => {
    const seen = intersect(rect, area);
    if (!seen) return [];
    const [left, top, right, bottom] = moveRect(seen, [0, down]);
    return {
      kind: 'shape',
      shape: 'rectangle',
      id: `${id}-${at}`,
      rect: [left, height - bottom, right, height - top],
      rotation: 0,
      width: 0,
      fill: color,
      opacity,
    };
  });
