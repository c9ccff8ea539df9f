// Where boxes go that were added to a page among its text.
import { inflate, type Point, type Rect } from '../../geometry/geometry';
import { type Along, belongsToPage } from './besideText';
import { fromTop, sharesColumn } from './columns';
import { dropOf, type FlowStage, type Pushes } from './flowStage';
import { standsAt } from './leavingRows';
import { BELOW_TEXT, type PlacedDrawing, sumOf } from './placedDrawings';
import { type Extents, extentsAt, isUnder, obstaclePushes } from './pushes';
import { downAt } from './standing';
import { inTheirColumns } from './steps';

/** What pushes the text that it would cover. */
export interface Obstacle {
  id: string;
  /** Where it would stand, had no text moved since the editor was opened. */
  rect: Rect;
  /** That isn't known yet: `rect` is where it stands. */
  isNew?: true;
  /** The text below keeps this distance, in points. */
  gap?: number | undefined;
}

/** In points: the frame of a text reaches about so far above its letters, from which distances are measured. */
const FRAME_EDGE = 0.8;

/** Where a box goes with the text. */
export interface BoxMove extends Along {
  /** It has no room on its page, and could have none on another one. */
  isStuck?: true;
  /** A large table: only its last rows go to another page. */
  parts?: true;
}

/**
 * What pushes the text goes with that itself. Then all that it would cover goes below it: a drawing with all that is in it.
 * Answers how far down each obstacle has gone.
 */
export function goBelowObstacles(stage: FlowStage, pushed: Pushes): ReadonlyMap<string, number> {
  const { inputs, upright, apart, drawnAround, former, pushedBefore, spaced, limitOf } = stage;
  const { geom, obstacles, arriving = 0, arrivesAt } = inputs;
  const free = upright.filter(({ key }) => !drawnAround.has(key));
  const downs = new Map<string, number>();
  const above: Extents[] = [];
  for (const obstacle of fromTop(obstacles.map(one => ({ ...one, ...extentsAt(one.rect, geom.rotation) })))) {
    const items = [
      ...free.map(item => {
        const old = former.get(item.key) ?? item;
        const [drop, stood] = [dropOf(item, pushed), dropOf(old, pushedBefore)];
        return { ...item, drop, stood, longer: item.grown - old.grown };
      }),
      // Something may be put in a table or a frame.
      ...apart.map(({ key, along, perp: [low, high] }) => {
        const [drop, stood] = [pushed.get(key) ?? 0, pushedBefore.get(key) ?? 0];
        const grown = sumOf(spaced.rows.get(key));
        return { key, along, perp: [low, high] as const, drop, stood, grown, longer: grown, isDrawing: true };
      }),
    ];
    const standing = items.map(item => {
      const [down, grown] = obstacle.isNew ? [item.drop, item.grown] : [item.stood, item.grown - item.longer];
      return { ...item, perp: [item.perp[0] - grown - down, item.perp[1] - down] as const };
    });
    const [below] = fromTop(standing.filter(item => isUnder(item, obstacle)));
    const last = fromTop(standing.filter(item => sharesColumn(item, obstacle))).at(-1);
    const isOfPage = standing.length > 0 && belongsToPage(obstacle, { texts: standing, geom, limitOf, arrivesAt });
    const alongText = isOfPage
      ? 0
      : below
        ? below.drop - below.stood
        : last
          ? last.drop - last.stood + last.longer
          : arriving;
    const [low, high] = obstacle.perp;
    // Paragraphs that have come from another page make room for each other.
    const lowest = Math.min(...above.flatMap(one => (sharesColumn(one, obstacle) ? one.perp[0] : [])));
    const under = high - alongText - FRAME_EDGE - lowest;
    const isText = obstacle.gap !== undefined && !obstacle.isNew;
    const down = isText && under > FRAME_EDGE ? alongText + under : alongText;
    downs.set(obstacle.id, down);
    const place = obstacle.isNew ? obstacle : { ...obstacle, perp: [low - down, high - down] as const };
    if (obstacle.gap !== undefined)
      above.push({ along: place.along, perp: [place.perp[0] - obstacle.gap, place.perp[1]] });
    const obstructed = obstaclePushes(items, [place], obstacle.gap);
    for (const [key, push] of pushed) pushed.set(key, push + (obstructed.get(drawnAround.get(key) ?? key) ?? 0));
  }
  return downs;
}

/** Of the height of a page: a table that can be changed leaves it whole where it is lower. */
const LARGE = 0.5;

/** Where the boxes go in the end. What the text takes beyond its end goes to the next page as a whole. */
export function boxMoves(
  stage: FlowStage,
  pushed: Pushes,
  { asides, downs }: { asides: ReadonlyMap<string, Point>; downs: ReadonlyMap<string, number> },
): Map<string, BoxMove> {
  const { inputs, apart, view, margins, limitOf } = stage;
  const { rotation } = inputs.geom;
  const pageHeight = view.perp[1] - view.perp[0];
  const room = pageHeight - margins.top - margins.bottom;
  function moveOf(by: Point, down: number, [low, high]: Extents['perp'], end: number): BoxMove {
    // One that is too long by itself goes on there, with some of its rows.
    const isOver = down > 0 && low - down < end - 0.5 && low > end - 0.5;
    const leaves = isOver && high - low <= room;
    return { by, leaves, ...(isOver && !leaves && { isStuck: true as const }) };
  }
  const tables = apart.flatMap((item): [string, BoxMove][] => {
    const { key, added, perp, pushedBefore } = item;
    if (!added) return [];
    const [there = item] = inTheirColumns([item], asides, rotation);
    const end = limitOf(there) - BELOW_TEXT - (there.perp[0] - perp[0]);
    const down = (pushed.get(key) ?? 0) - pushedBefore;
    const [x, y] = downAt(rotation, down);
    const [dx, dy] = asides.get(key) ?? [0, 0];
    const low = standsAt(item, inputs)(perp[0]) - pushedBefore - added.grown;
    const height = extentsAt(item.drawing.rect, rotation).perp;
    const place = [low, low + height[1] - height[0] + added.grown] as const;
    const by: Point = [x + dx, y + dy];
    // What stood lower may stay there.
    const isOver = down > 0 && low - down < Math.min(end, low) - 0.5;
    const canPart = added.canPart && place[1] - low > LARGE * pageHeight;
    return [[key, isOver && canPart ? { by, leaves: false, parts: true } : moveOf(by, down, place, end)]];
  });
  const others = inputs.obstacles.map(({ id, rect, isNew }): [string, BoxMove] => {
    const down = downs.get(id) ?? 0;
    const place = extentsAt(rect, rotation);
    const by = downAt(rotation, down);
    return [id, isNew ? { by, leaves: false } : moveOf(by, down, place.perp, limitOf(place))];
  });
  return new Map([...tables, ...others]);
}

/** For what lies on them, or stands beside them. */
export const movedTables = (
  { inputs: { tables = [] } }: FlowStage,
  boxes: ReadonlyMap<string, BoxMove>,
): PlacedDrawing[] =>
  tables.flatMap(({ id, rect }) => {
    const move = boxes.get(id);
    const from = inflate(rect, 1);
    return move ? [{ rect: from, images: [], from, by: move.by, ...(move.leaves && { goesOn: true as const }) }] : [];
  });

/** Whether something on a page has to go to another one. */
export const hasLeaving = ({ leaving, boxes }: { leaving: readonly unknown[]; boxes: ReadonlyMap<string, BoxMove> }) =>
  leaving.length > 0 || [...boxes.values()].some(({ leaves }) => leaves);
