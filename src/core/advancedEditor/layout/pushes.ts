// How far paragraphs move: for the space between them and the text that has come or gone above, and for what was put in
// their way.
import { boundsOf, dot, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import {
  bandsWithColumns,
  fromTop,
  highOf,
  isBeside,
  lowOf,
  SAME_HEIGHT,
  type Standing,
  sharesColumn,
} from './columns';

/** Seen along a direction, and across it. */
export interface Extents {
  along: readonly [from: number, to: number];
  /** Upwards. */
  perp: readonly [low: number, high: number];
}

export interface ParagraphExtents extends Standing {
  key: string;
  /** The paragraph's space before and after, in points. */
  before: number;
  after: number;
  /** By so much it has become longer than it was printed; negative where it is shorter. */
  grown?: number;
  /** Nothing is left of its text. */
  isGone?: true;
}

const LEAST_PUSH = 0.01;
/** A gap above that is larger, in points, gives way before anything leaves its page: nobody can tell its length. */
const LARGE_GAP = 100;

const directionsOf = (angle: number): readonly [along: Point, up: Point] => {
  const turn = (angle * Math.PI) / 180;
  return [
    [Math.cos(turn), Math.sin(turn)],
    [-Math.sin(turn), Math.cos(turn)],
  ];
};

export function extentsAt(rect: Rect, angle: number): Extents {
  const [along, up] = directionsOf(angle);
  const range = (direction: Point) => {
    const places = rectCorners(rect).map(corner => dot(corner, direction));
    return [Math.min(...places), Math.max(...places)] as const;
  };
  return { along: range(along), perp: range(up) };
}

/** The other way round. */
export function rectAt({ along, perp }: Extents, angle: number): Rect {
  const [u, n] = directionsOf(angle);
  return boundsOf(along.flatMap(x => perp.map((y): Point => [u[0] * x + n[0] * y, u[1] * x + n[1] * y])));
}

export const toHundredth = (length: number) => Math.round(length * 100) / 100;

/** Where things stand once they have made room for each other. */
export interface Settled {
  /** By their keys. */
  pushes: Map<string, number>;
  /** How far down their lower edge has gone. */
  grown: number;
  /** Which of them have become longer, from top to bottom: from where on, and by how much. */
  steps: { low: number; by: number }[];
}

/** Columns that stand side by side end where the longest does. */
function settleColumns(columns: readonly (readonly ParagraphExtents[])[], arriving = 0): Omit<Settled, 'steps'> {
  const pushes = new Map<string, number>();
  let [low, now] = [Infinity, Infinity];
  for (const [at, column] of columns.entries()) {
    const settled = settle(column, { arriving: at ? 0 : arriving });
    for (const [key, push] of settled.pushes) pushes.set(key, push);
    low = Math.min(low, lowOf(column));
    now = Math.min(now, lowOf(column) - settled.grown);
  }
  return { pushes, grown: low - now };
}

interface Page {
  /** Text from the page before stands above its own, so high. */
  arriving?: number;
  /** In its first column alone. */
  inColumn?: boolean;
  /** Where it ends. */
  limit?: number;
  /** What was added to it: a gap in which such a thing stands has no more room than above that. */
  things?: readonly Extents[];
}

/** From top to bottom, each thing makes room for what is above it. */
export function settle(
  items: readonly ParagraphExtents[],
  { arriving = 0, inColumn, limit, things = [] }: Page = {},
): Settled {
  const bands = bandsWithColumns(items);
  const [only] = bands;
  const firstArriving = inColumn && only && only.length > 1 ? arriving : 0;
  if (only && bands.length === 1 && only.length === 1) {
    const [item, ...others] = only[0] as ParagraphExtents[];
    if (others.length) return settlePile(items);
    const grown = item ? growthOf(item) : 0;
    return {
      pushes: new Map(item && [[item.key, arriving]]),
      grown: grown + arriving,
      steps: [{ low: lowOf(items), by: grown }],
    };
  }
  const settled = bands.map((columns, at) => {
    const [items, next] = [columns.flat(), bands[at + 1]?.flat()];
    // What stood below it takes its place.
    const gone = next && items.every(({ isGone }) => isGone) ? highOf(next) - highOf(items) : undefined;
    return { ...settleColumns(columns, at ? 0 : firstArriving), ...(gone !== undefined && { grown: gone }), items };
  });
  const downs: number[] = [];
  let down = arriving - firstArriving;
  for (const { grown } of settled) {
    downs.push(down);
    down += grown;
  }
  if (limit !== undefined) {
    let over = limit - (lowOf(items) - down);
    for (let at = settled.length - 1; at > 0 && over > 0; at--) {
      const [roof, floor] = [lowOf(settled[at - 1]?.items ?? []), highOf(settled[at]?.items ?? [])];
      const isBetween = ({ perp: [low, high] }: Extents) =>
        high - low < roof - floor && low + high < 2 * roof && low + high > 2 * floor;
      const gap = roof - Math.max(floor, ...things.filter(isBetween).map(({ perp }) => perp[1]));
      const taken = Math.min(over, gap - LARGE_GAP, downs[at] as number);
      if (taken <= 0) continue;
      for (let below = at; below < downs.length; below++) downs[below] = (downs[below] as number) - taken;
      down -= taken;
      over -= taken;
    }
  }
  const pushes = new Map(
    settled.flatMap(band =>
      Array.from(band.pushes, ([key, push]) => [key, push + (downs[settled.indexOf(band)] as number)] as const),
    ),
  );
  return { pushes, grown: down, steps: settled.map(({ items, grown }) => ({ low: lowOf(items), by: grown })) };
}

const growthOf = ({ before, grown = 0, after }: ParagraphExtents) => Math.max(0, before) + grown + Math.max(0, after);

/** How much longer the table has become around which a text flows that goes on below it. */
const grownBeside = (item: ParagraphExtents, items: readonly ParagraphExtents[]) =>
  Math.max(
    0,
    ...items
      .filter(
        other =>
          other !== item &&
          sharesColumn(other, item) &&
          isBeside(other, item) &&
          other.perp[0] > item.perp[0] + SAME_HEIGHT &&
          other.perp[1] > item.perp[1] - SAME_HEIGHT,
      )
      .map(growthOf),
  );

/** What lies over each other, and can't be parted into columns. */
function settlePile(items: readonly ParagraphExtents[]): Settled {
  const pushes = new Map<string, number>();
  const taken: { item: ParagraphExtents; push: number; now: number }[] = [];
  for (const item of fromTop(items)) {
    const near = taken.filter(({ item: other }) => sharesColumn(other, item));
    const above = near.filter(({ item: other }) => !isBeside(other, item));
    const beside = near.filter(({ item: other }) => isBeside(other, item));
    const low = Math.min(...above.map(({ item }) => item.perp[0]));
    const push = above.length ? low - Math.min(...above.map(({ now }) => now)) : 0;
    const all = beside.length ? Math.max(...beside.map(({ push }) => push), above.length ? push : -Infinity) : push;
    // Its lines can't get narrower beside the table: they go below it.
    const down = all + grownBeside(item, items);
    taken.push({ item, push: all, now: item.perp[0] - down - growthOf(item) });
    pushes.set(item.key, down);
  }
  const [low, now] = [lowOf(items), Math.min(...taken.map(({ now }) => now))];
  return { pushes, grown: low - now, steps: [{ low, by: low - now }] };
}

/**
 * How far each thing goes down for what has come above it, or up for what has gone: all that stands below moves, and what
 * stands on one line moves together. Its own space before is no part of a paragraph's push.
 */
export const paragraphPushes = (paragraphs: readonly ParagraphExtents[], page?: Page): Map<string, number> =>
  new Map(
    [...settle(paragraphs, page).pushes].flatMap(([key, push]) =>
      Math.abs(push) > LEAST_PUSH ? [[key, toHundredth(push)] as const] : [],
    ),
  );

/** Of an obstacle and the text below it, in points. */
export const OBSTACLE_GAP = 4;

interface Obstructed extends Extents {
  /** Something may be put in a table or a frame, which is covered by that no more than it is meant to be. */
  isDrawing?: boolean;
}

/** Whether an obstacle would cover it, or stands above it. */
export const isUnder = (item: Obstructed, obstacle: Extents) =>
  sharesColumn(item, obstacle) &&
  (item.perp[1] <= obstacle.perp[1] + 2 || (!item.isDrawing && item.perp[0] < obstacle.perp[1] - OBSTACLE_GAP));

/**
 * Paragraphs that an obstacle covers go below it together, with all text under them. `drop` is how far they have moved
 * already, and `grown` by how much they have become longer.
 */
export function obstaclePushes(
  paragraphs: readonly (Obstructed & { key: string; drop: number; grown?: number })[],
  obstacles: readonly Extents[],
  gap = OBSTACLE_GAP,
): Map<string, number> {
  const pushed = new Map(paragraphs.map(({ key }) => [key, 0]));
  for (const obstacle of fromTop(obstacles)) {
    const standing = paragraphs.map(({ key, along, perp: [low, high], drop, grown = 0, isDrawing }) => {
      const down = drop + (pushed.get(key) ?? 0);
      return { key, along, perp: [low - down - grown, high - down] as const, isDrawing };
    });
    const below: typeof standing = [];
    for (const paragraph of fromTop(standing)) {
      if (isUnder(paragraph, obstacle) || below.some(other => sharesColumn(other, paragraph))) below.push(paragraph);
    }
    const shift = (below[0]?.perp[1] ?? -Infinity) - (obstacle.perp[0] - gap);
    if (shift > LEAST_PUSH) for (const { key } of below) pushed.set(key, (pushed.get(key) ?? 0) + shift);
  }
  return new Map([...pushed].flatMap(([key, push]) => (push > LEAST_PUSH ? [[key, toHundredth(push)] as const] : [])));
}
