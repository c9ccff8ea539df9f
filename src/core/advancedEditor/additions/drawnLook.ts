// How a table looks by what is drawn of it, on a page or by the editor itself. Places are from its upper left corner.
import { unlessEmpty } from '../../../shared/compact';
import type { PlainShape } from '../../content/plainShapes';
import { moveRect, type Rect, shareInside } from '../../geometry/geometry';
import { toHundredth } from '../layout/pushes';
import type { CellLook, TableRule, TableRules } from './advancedExtras';

/** In points: what is thicker is a fill. */
const THICKEST = 4;
/** Rules are printed beside the edge that they mean, and some are double. */
const NEAR = 3;

/** As it is seen on white paper. */
const seenColor = ({ color, opacity }: PlainShape) =>
  color.map(part => Math.round((part * opacity + 1 - opacity) * 1000) / 1000) as unknown as TableRule['color'];

export const isRule = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) <= THICKEST;

type Rgb = TableRule['color'];

export interface DrawnLook {
  rules: TableRules;
  /** Of each cell. */
  fills: (Rgb | undefined)[][];
  marks: (CellLook['marks'] | undefined)[][];
}

/** Of a cell: what covers less of it is a mark in it, such as a box to tick. */
const FILLING = 0.7;

/** `xs` and `ys` are where columns and rows part, from the first edge to the last one. */
export function drawnLook(shapes: readonly PlainShape[], xs: readonly number[], ys: readonly number[]): DrawnLook {
  const [columns, rows] = [middles(xs), middles(ys)];
  const [thin, wide] = [shapes.filter(({ rect }) => isRule(rect)), shapes.filter(({ rect }) => !isRule(rect))];
  const level = thin.filter(({ rect }) => isLevel(rect));
  const upright = thin.filter(({ rect }) => !isLevel(rect));

  /** The rule that is drawn last counts. */
  function ruleAt(lines: readonly PlainShape[], axis: 0 | 1, along: number, edge: number): TableRule | null {
    const found = lines.findLast(
      ({ rect }) =>
        rect[axis] <= along && (rect[axis + 2] as number) >= along && Math.abs(middleOf(rect, 1 - axis) - edge) < NEAR,
    );
    const [low = 0, high = 0] = found ? [found.rect[1 - axis], found.rect[3 - axis]] : [];
    return found ? { width: toHundredth(high - low), color: seenColor(found) } : null;
  }
  const cellAt = (r: number, c: number): Rect => [xs[c] ?? 0, ys[r] ?? 0, xs[c + 1] ?? 0, ys[r + 1] ?? 0];
  const filling = new Set<PlainShape>();
  const fills = rows.map((_, r) =>
    columns.map((_, c) => {
      const cell = cellAt(r, c);
      const found = wide.findLast(({ rect }) => shareInside(cell, rect) > FILLING);
      if (found) filling.add(found);
      return found && seenColor(found);
    }),
  );
  const isOnEdge = ({ rect }: PlainShape) => {
    const [[edges, axis], length] = isLevel(rect)
      ? ([[ys, 1], rect[2] - rect[0]] as const)
      : ([[xs, 0], rect[3] - rect[1]] as const);
    const isNear = (edges: readonly number[], axis: number) =>
      edges.some(edge => Math.abs(middleOf(rect, axis) - edge) < NEAR);
    if (length <= THICKEST) return isNear(xs, 0) || isNear(ys, 1);
    const across = isLevel(rect) ? columns : rows;
    const [from, to] = isLevel(rect) ? [rect[0], rect[2]] : [rect[1], rect[3]];
    return isNear(edges, axis) && across.some(middle => middle >= from && middle <= to);
  };
  const beside = shapes.filter(shape => !filling.has(shape) && !(isRule(shape.rect) && isOnEdge(shape)));
  const ranks = new Map(shapes.map((shape, rank) => [shape, rank]));
  // What a fill hides of a cell is no mark in it.
  const isHidden = (shape: PlainShape) =>
    [...filling].some(
      fill => (ranks.get(fill) ?? 0) > (ranks.get(shape) ?? 0) && shareInside(shape.rect, fill.rect) > 0.99,
    );
  const marks = rows.map((_, r) =>
    columns.map((_, c) => {
      const [left, top, right, bottom] = cellAt(r, c);
      const own = beside.filter(({ rect }) => {
        const [x, y] = [middleOf(rect, 0), middleOf(rect, 1)];
        return x >= left && x < right && y >= top && y < bottom;
      });
      const seen = own.filter(shape => !isHidden(shape));
      return unlessEmpty(
        seen.map(shape => ({
          rect: moveRect(shape.rect, [-left, -top]).map(toHundredth) as unknown as Rect,
          color: seenColor(shape),
        })),
      );
    }),
  );
  return {
    rules: {
      level: ys.map(y => columns.map(x => ruleAt(level, 0, x, y))),
      upright: rows.map(y => xs.map(x => ruleAt(upright, 1, y, x))),
    },
    fills,
    marks,
  };
}

const middles = (edges: readonly number[]) => edges.slice(1).map((edge, at) => (edge + (edges[at] ?? 0)) / 2);
const middleOf = (rect: Rect, axis: number) => ((rect[axis] ?? 0) + (rect[axis + 2] ?? 0)) / 2;
const isLevel = ([x1, y1, x2, y2]: Rect) => x2 - x1 >= y2 - y1;
