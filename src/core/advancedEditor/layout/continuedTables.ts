// Tables that no longer fit on their page: their rules and fills, for the next one.
import type { AddedShape } from '../../addedObjects/addedObject';
import type { PlainShape } from '../../content/plainShapes';
import {
  boundsOf,
  intersect,
  type Matrix,
  type Point,
  type Rect,
  rectCorners,
  transformRect,
} from '../../geometry/geometry';
import { moveAt } from '../../pageObjects/moveAt';
import { type PageGeom, toPageRect } from './boxObjects';
import type { ContinuedText, LeavingTable } from './continuation';
import type { PageFlow } from './pageFlow';
import type { PlacedDrawing } from './placedDrawings';

/** Upright as its page is seen, from the top left corner. */
export interface DrawnTable extends LeavingTable {
  area: Rect;
  shapes: readonly PlainShape[];
}

/** Where they would stand. */
export const leavingTables = ({ drawings }: Pick<PageFlow, 'drawings'>, toShown: Matrix): DrawnTable[] =>
  drawings.flatMap(
    ({ rect: whole, by, before, leavingRows, leaves, disc, shapes = disc ? [disc] : [], ...drawing }) => {
      if (!leaves && !leavingRows) return [];
      const { rect, parts } = leavingRows ?? { rect: whole, parts: drawing.parts ?? before?.parts };
      const [x, y] = before?.by ?? [0, 0];
      const moved = { by: [x + by[0], y + by[1]] as const, parts };
      // Rows that have grown push those below them.
      const placeOf = (corner: Point, shape?: Rect): Point => {
        const [right, up] = moveAt(corner, moved, shape);
        return [corner[0] + right, corner[1] + up];
      };
      const shown = (box: Rect, shape?: Rect) =>
        transformRect(toShown, boundsOf(rectCorners(box).map(corner => placeOf(corner, shape))));
      const area = shown(rect);
      return {
        area,
        isAlong: drawing.isAlong,
        top: area[1],
        bottom: area[3],
        shapes: shapes.flatMap(shape => {
          const own = leavingRows ? intersect(shape.rect, rect) : shape.rect;
          return own ? { ...shape, rect: shown(own, own) } : [];
        }),
      };
    },
  );

/** With the rules and marks that belong to what leaves: of a paragraph that is parted, those of its last lines. */
export function withRules(flow: PageFlow, toShown: Matrix): PageFlow {
  const leaving = new Map(flow.leaving.map(text => [text.block.key, text]));
  const drawings = flow.drawings.map((drawing): PlacedDrawing => {
    const { key = '', rowAbove } = drawing.goesWith ?? {};
    const text = leaving.get(key);
    if (!text) return drawing;
    const along: PlacedDrawing = { ...drawing, leaves: true, isAlong: true };
    const [table] = leavingTables({ drawings: [along] }, toShown);
    if (text.staying && !(table && table.top > (text.goesFrom ?? Infinity) - 1)) return drawing;
    return { ...along, ...(rowAbove !== undefined && !leaving.has(rowAbove) && { endsRow: true }) };
  });
  return { ...flow, drawings };
}

/** The part of a table on one of the next pages. */
export interface TablePart {
  page: number;
  /** What of it is there, in the places from which it comes. */
  area: Rect;
  /** From there to here. */
  down: number;
  aside: number;
}

/** A table that is longer than a page is parted where a text of it begins the next one. */
export function tableParts(table: DrawnTable, texts: readonly ContinuedText[]): TablePart[] {
  const own = texts.filter(({ of }) => of.table === table);
  const isBeside = (a: ContinuedText, b: ContinuedText) => a.page === b.page && a.aside === b.aside;
  const firsts = own.filter((text, at) => own.findIndex(other => isBeside(other, text)) === at);
  const topOf = ({ lines: [first] }: ContinuedText) => first?.top ?? 0;
  const [left, top, right, bottom] = table.area;
  return firsts.map((first, at) => {
    const begins = at ? topOf(first) : top - EDGE;
    const next = firsts[at + 1];
    const area: Rect = [left - EDGE, begins, right + EDGE, next ? topOf(next) : bottom + EDGE];
    return { page: first.page, area, down: first.down, aside: first.aside };
  });
}

/** In points: half a rule lies beside the edge. */
const EDGE = 10;

export const continuedShapes = (
  { shapes }: DrawnTable,
  { area, down, aside }: TablePart,
  geom: PageGeom,
  id: string,
): AddedShape[] =>
  shapes.flatMap(({ rect, color, opacity, isRound }, at) => {
    const seen = intersect(rect, area);
    if (!seen) return [];
    const [left, top, right, bottom] = seen;
    return {
      kind: 'shape',
      shape: isRound ? 'ellipse' : 'rectangle',
      id: `${id}-${at}`,
      rect: toPageRect(geom, left + aside, top + down, right - left, bottom - top),
      rotation: geom.rotation,
      width: 0,
      fill: color,
      opacity,
    };
  });
