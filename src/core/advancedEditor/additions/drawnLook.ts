// How a table looks by what is drawn of it, on a page or by the editor itself. Places are from its upper left corner.
import { isInRect, type Rect } from '../../geometry/geometry';
import type { PlainShape } from '../../pageObjects/plainShapes';
import type { TableBox, TableRule } from './advancedExtras';

/** In points: what is thicker is a fill. */
const THICKEST = 4;
/** Rules are printed beside the edge that they mean, and some are double. */
const NEAR = 3;

/** As it is seen on white paper. */
const seenColor = ({ color, opacity }: PlainShape) =>
  color.map(part => Math.round((part * opacity + 1 - opacity) * 1000) / 1000) as unknown as TableRule['color'];

export const isRule = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) <= THICKEST;

const toHundredth = (length: number) => Math.round(length * 100) / 100;

export interface DrawnLook {
  rules: NonNullable<TableBox['rules']>;
  /** Row by row. */
  fills: (TableRule['color'] | undefined)[][];
}

/** `xs` and `ys` are where columns and rows part, from the first edge to the last one. */
export function drawnLook(shapes: readonly PlainShape[], xs: readonly number[], ys: readonly number[]): DrawnLook {
  const middles = (edges: readonly number[]) => edges.slice(1).map((edge, at) => (edge + (edges[at] ?? 0)) / 2);
  const [columns, rows] = [middles(xs), middles(ys)];
  const [thin, wide] = [shapes.filter(({ rect }) => isRule(rect)), shapes.filter(({ rect }) => !isRule(rect))];
  const level = thin.filter(({ rect: [x1, y1, x2, y2] }) => x2 - x1 >= y2 - y1);
  const upright = thin.filter(({ rect: [x1, y1, x2, y2] }) => x2 - x1 < y2 - y1);

  /** The rule that is drawn last counts. */
  function levelRule(x: number, y: number): TableRule | null {
    const found = level.findLast(
      ({ rect: [x1, y1, x2, y2] }) => x1 <= x && x2 >= x && Math.abs((y1 + y2) / 2 - y) < NEAR,
    );
    return found ? { width: toHundredth(found.rect[3] - found.rect[1]), color: seenColor(found) } : null;
  }
  function uprightRule(x: number, y: number): TableRule | null {
    const found = upright.findLast(
      ({ rect: [x1, y1, x2, y2] }) => y1 <= y && y2 >= y && Math.abs((x1 + x2) / 2 - x) < NEAR,
    );
    return found ? { width: toHundredth(found.rect[2] - found.rect[0]), color: seenColor(found) } : null;
  }
  function fillAt(x: number, y: number) {
    const found = wide.findLast(({ rect }) => isInRect([x, y], rect));
    return found && seenColor(found);
  }
  return {
    rules: {
      level: ys.map(y => columns.map(x => levelRule(x, y))),
      upright: rows.map(y => xs.map(x => uprightRule(x, y))),
    },
    fills: rows.map(y => columns.map(x => fillAt(x, y))),
  };
}
