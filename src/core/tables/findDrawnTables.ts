// Tables that are drawn with lines, in files that don't tag them. Their texts belong to their cells.

import type { Rect } from '../geometry/geometry';
import type { CellPlace } from './cellPlace';

export interface DrawnCell extends CellPlace {
  /** How many rows it covers. */
  down: number;
}

export interface DrawnTable {
  table: CellPlace['table'];
  /** Where its columns part, from the left edge to the right one. */
  xs: number[];
  /** Where its rows part, from the top down. */
  ys: number[];
  /** From the top left; one may cover several places. */
  cells: DrawnCell[];
}

/** A level line at `at` from one abscissa to another, or an upright one from one ordinate to another. */
interface Edge {
  at: number;
  from: number;
  to: number;
}

/** In points. */
const NEAR = 3;
const LEAST_SIDE = 6;
/** More of them are fields with a frame around each letter, or a drawing. */
const [MOST_COLUMNS, MOST_ROWS] = [16, 120];

/** `lines` are thin boxes. */
export function findDrawnTables(lines: readonly Rect[]): DrawnTable[] {
  const level = joined(
    lines.flatMap(([x1, y1, x2, y2]) => (y2 - y1 <= x2 - x1 ? { at: (y1 + y2) / 2, from: x1, to: x2 } : [])),
  );
  const upright = joined(
    lines.flatMap(([x1, y1, x2, y2]) => (y2 - y1 > x2 - x1 ? { at: (x1 + x2) / 2, from: y1, to: y2 } : [])),
  );
  return withIslands(groupsOf(level, upright)).flatMap((group, index) => tableOf(group, `drawn ${index}`) ?? []);
}

/** Lines that go on in each other are one. Short ones are none. */
function joined(edges: Edge[]): Edge[] {
  const found: Edge[] = [];
  const open: Edge[] = [];
  for (const edge of edges.toSorted((a, b) => a.at - b.at || a.from - b.from)) {
    while (open[0] && edge.at - open[0].at > NEAR / 2) open.shift();
    const other = open.find(({ from, to }) => edge.from <= to + NEAR && edge.to >= from - NEAR);
    if (other) {
      other.from = Math.min(other.from, edge.from);
      other.to = Math.max(other.to, edge.to);
    } else {
      const added = { ...edge };
      open.push(added);
      found.push(added);
    }
  }
  return found.filter(({ from, to }) => to - from >= LEAST_SIDE);
}

interface Group {
  level: Edge[];
  upright: Edge[];
}

/** `at` lies on the edge. */
const covers = ({ from, to }: Edge, at: number) => at >= from - NEAR && at <= to + NEAR;

/** Lines that meet each other, directly or by others. */
function groupsOf(level: readonly Edge[], upright: readonly Edge[]): Group[] {
  const groups: Group[] = [];
  const left = new Set(upright);
  const leftLevel = new Set(level);
  for (const first of upright) {
    if (!left.delete(first)) continue;
    const group: Group = { level: [], upright: [first] };
    for (const one of group.upright) {
      for (const line of leftLevel) {
        if (!covers(one, line.at) || !covers(line, one.at)) continue;
        leftLevel.delete(line);
        group.level.push(line);
        for (const other of left) {
          if (!covers(other, line.at) || !covers(line, other.at)) continue;
          left.delete(other);
          group.upright.push(other);
        }
      }
    }
    groups.push(group);
  }
  return groups;
}

/** Where a spreadsheet frames only what is filled, a cell among empty ones touches none, but stands in the rows and columns. */
function withIslands(groups: readonly Group[]): Group[] {
  const isAlong = (edges: readonly Edge[], others: readonly Edge[]) =>
    edges.length > 0 && edges.every(({ at }) => others.some(other => Math.abs(other.at - at) < NEAR));
  const sizeOf = ({ level, upright }: Group) => level.length + upright.length;
  const hosts: Group[] = [];
  for (const group of groups.toSorted((a, b) => sizeOf(b) - sizeOf(a))) {
    const host = hosts.find(one => isAlong(group.upright, one.upright) && isAlong(group.level, one.level));
    host?.level.push(...group.level);
    host?.upright.push(...group.upright);
    if (!host) hosts.push(group);
  }
  return groups.filter(group => hosts.includes(group));
}

function tableOf({ level, upright }: Group, table: string): DrawnTable | undefined {
  const [left, right] = [Math.min(...level.map(({ from }) => from)), Math.max(...level.map(({ to }) => to))];
  const xs = placesOf([left, right, ...upright.map(({ at }) => at)]);
  // A line to write on ends anywhere.
  const isAtEdges = ({ from, to, at }: Edge) =>
    [from, to].every(
      end =>
        [left, right].some(x => Math.abs(x - end) < NEAR) ||
        upright.some(line => Math.abs(line.at - end) < NEAR && covers(line, at)),
    );
  const between = level.filter(isAtEdges);
  const ys = placesOf([...between.map(({ at }) => at), ...upright.flatMap(({ from, to }) => [from, to])]).reverse();
  const [columns, rows] = [xs.length - 1, ys.length - 1];
  if (columns < 2 || rows < 2 || columns > MOST_COLUMNS || rows > MOST_ROWS) return undefined;

  const middle = (places: readonly number[], at: number) => ((places[at] ?? 0) + (places[at + 1] ?? 0)) / 2;
  // Lines near to each other share a place, that of the first one.
  const isParted = (edges: readonly Edge[], place: number, where: number) =>
    edges.some(({ at, from, to }) => at >= place && at <= place + LEAST_SIDE && from < where && to > where);
  const cellsBy = (areRectangles: boolean) => {
    const cells: DrawnCell[] = [];
    const taken = new Set<number>();
    for (let row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) {
        if (taken.has(row * columns + column)) continue;
        let [span, down] = [1, 1];
        while (
          column + span < columns &&
          !taken.has(row * columns + column + span) &&
          !isParted(upright, xs[column + span] ?? 0, middle(ys, row))
        )
          span++;
        const goesOn = (next: number) =>
          Array.from({ length: areRectangles ? span : 1 }, (_, at) => column + at).every(
            (x, at) =>
              !isParted(between, ys[next] ?? 0, middle(xs, x)) &&
              (!at || !isParted(upright, xs[x] ?? 0, middle(ys, next))),
          );
        while (row + down < rows && goesOn(row + down)) down++;
        for (let y = row; y < row + down; y++) for (let x = column; x < column + span; x++) taken.add(y * columns + x);
        cells.push({ table, row, column, span, down, header: false, columns });
      }
    }
    return cells;
  };
  // A merged cell is a rectangle: where a spreadsheet frames only what is filled, the room between is open at many sides. A box
  // of a form stays one, though lines end in it.
  const boxes = cellsBy(false);
  return { table, xs, ys, cells: isRegular({ xs, ys, cells: boxes }) ? cellsBy(true) : boxes };
}

/** The boxes of a form end anywhere, and cover many places of its grid. They are no rows and columns. */
export const isRegular = ({ xs, ys, cells }: Pick<DrawnTable, 'xs' | 'ys' | 'cells'>) =>
  cells.length >= ((xs.length - 1) * (ys.length - 1)) / 2;

/** In rising order, each once. */
function placesOf(values: readonly number[]): number[] {
  const places: number[] = [];
  for (const value of values.toSorted((a, b) => a - b)) {
    if (value - (places.at(-1) ?? -Infinity) > LEAST_SIDE) places.push(value);
  }
  return places;
}

export type CellFinder = (x: number, y: number) => DrawnCell | undefined;

/** Tells in which cell a place of the page lies. */
export function cellFinder(tables: readonly DrawnTable[]): CellFinder | undefined {
  if (!tables.length) return undefined;
  const grids = tables.map(({ xs, ys, cells }) => {
    const columns = xs.length - 1;
    const places: DrawnCell[] = [];
    for (const cell of cells) {
      for (let y = 0; y < cell.down; y++)
        for (let x = 0; x < cell.span; x++) places[(cell.row + y) * columns + cell.column + x] = cell;
    }
    return { xs, ys, places };
  });
  return (x, y) => {
    // Of tables in each other, the inner one.
    for (const { xs, ys, places } of grids.toReversed()) {
      if (x < (xs[0] ?? 0) || x > (xs.at(-1) ?? 0) || y > (ys[0] ?? 0) || y < (ys.at(-1) ?? 0)) continue;
      const column = xs.findLastIndex(edge => edge <= x);
      const row = ys.findLastIndex(edge => edge >= y);
      return places[Math.min(row, ys.length - 2) * (xs.length - 1) + Math.min(column, xs.length - 2)];
    }
    return undefined;
  };
}
