// Charts and diagrams are drawn of paths: these are found, to be kept as pictures.
import { clamp } from '../../../shared/clamp';
import { areaOf, centerOf, inflate, isInRect, type Rect, type Size, unionOf } from '../../geometry/geometry';

/** What a page draws with one path, seen on white paper. */
export interface DrawnPath {
  rect: Rect;
  filled: boolean;
  stroked: boolean;
  /** It has a curve. */
  curved: boolean;
  /** It has a line that is neither level nor upright. */
  diagonal: boolean;
  /** Its fill is neither nearly black nor so pale that it is there to be written on. */
  colored: boolean;
  /** It is white, and seen on a darker ground. */
  white?: boolean;
}

/**
 * In points: paths nearer than this belong together, and words nearer than that are labels of a drawing. Slanted ones hang
 * lower, and would be lost elsewhere.
 */
const [GAP, LABELS, SLANTED_LABELS] = [2, 5, 12];
/** The least width and height of a drawing. */
const MIN_SIZE = 24;
/** Neighbours are looked for in cells: small ones for the many small paths of a map, which would all meet in a large one. */
const [LEAST_CELL, MOST_CELL] = [5, 50];
const MARGIN = 2;

const widthOf = (rect: Rect) => Math.max(rect[2] - rect[0], 0);
const heightOf = (rect: Rect) => Math.max(rect[3] - rect[1], 0);
const longerSide = (rect: Rect) => Math.max(widthOf(rect), heightOf(rect));
const shorterSide = (rect: Rect) => Math.min(widthOf(rect), heightOf(rect));
const touches = (a: Rect, b: Rect, gap: number) =>
  a[0] - gap <= b[2] && b[0] - gap <= a[2] && a[1] - gap <= b[3] && b[1] - gap <= a[3];
const boundsOf = (paths: readonly DrawnPath[]) => paths.map(({ rect }) => rect).reduce(unionOf);

/** Whether the middle of a word lies in one of the regions. */
export const insideGraphics = (word: Rect, regions: readonly Rect[]) =>
  regions.some(region => isInRect(centerOf(word), region));

/**
 * Where drawings lie, with their labels, from the top down. `slanted` are words that stand nowhere else, and `labels` those
 * that may belong to a drawing beside them.
 */
export function graphicRegions(
  paths: readonly DrawnPath[],
  words: readonly Rect[],
  page: Size,
  slanted: readonly Rect[] = [],
  labels = words,
): Rect[] {
  const drawn = paths.filter(({ rect, filled, stroked }) => (filled || stroked) && longerSide(rect) >= 0.5);
  const isFree = (path: DrawnPath) => path.curved || path.diagonal;

  /** Neither a rule nor what lies behind a text. */
  function isShape(path: DrawnPath) {
    const { rect, filled, white } = path;
    const holdsWords = () => words.some(word => isInRect(centerOf(word), rect));
    if (isFree(path)) return longerSide(rect) >= 3 && !(white && holdsWords());
    if (!filled || shorterSide(rect) <= 1.5) return false;
    const isRule = shorterSide(rect) <= 3 && longerSide(rect) >= 0.25 * page.width;
    return !isRule && !holdsWords();
  }

  const groups = groupsOf(drawn);
  // The bars of a chart without an axis touch nothing.
  const bars = groups.flatMap(group => {
    const [bar] = group;
    return bar && group.length === 1 && bar.colored && isShape(bar) ? bar : [];
  });
  const regions = [...groups, ...barCharts(bars, words, page)].flatMap(group => {
    const shapes = group.filter(isShape);
    if (!shapes.length || (shapes.length < 2 && !shapes.some(isFree))) return [];
    const all = boundsOf(group);
    if (shorterSide(all) < MIN_SIZE) return [];
    if (areaOf(boundsOf(shapes)) < 0.25 * areaOf(all)) return [];
    const covered = words.reduce((sum, word) => sum + (isInRect(centerOf(word), all) ? areaOf(word) : 0), 0);
    if (covered > 0.35 * areaOf(all)) return [];
    const withLabels = (beside: readonly Rect[], gap: number, start: Rect) =>
      beside.reduce((region, label) => (touches(label, region, gap) ? unionOf(region, label) : region), start);
    // A larger one runs across the page.
    const hanging = slanted.filter(label => longerSide(label) < shorterSide(all));
    return [withLabels(labels, LABELS, withLabels(hanging, SLANTED_LABELS, all))];
  });
  return mergeTouching(regions.sort((a, b) => b[3] - a[3] || a[0] - b[0])).map(region => {
    const [x1, y1, x2, y2] = inflate(region, MARGIN);
    return [Math.max(x1, 0), Math.max(y1, 0), Math.min(x2, page.width), Math.min(y2, page.height)];
  });
}

/** What differs by less, in points, is the same. */
const SAME = 1;
/** More of them are a pattern. */
const [LEAST_BARS, MOST_BARS] = [3, 500];

/** Bars of one width that stand on one line, or begin at one edge, with no words between them. */
function barCharts(paths: readonly DrawnPath[], words: readonly Rect[], page: Size): DrawnPath[][] {
  if (paths.length > MOST_BARS) return [];
  const standing = paths.map(path => ({ path, rect: path.rect }));
  const lying = paths.map(path => ({ path, rect: turned(path.rect) }));
  return [standing, lying].flatMap(bars => {
    const rows: (typeof bars)[] = [];
    for (const bar of bars.toSorted((a, b) => a.rect[0] - b.rect[0])) {
      const row = rows.find(row => isNext(bar.rect, (row.at(-1) as typeof bar).rect));
      if (row) row.push(bar);
      else rows.push([bar]);
    }
    return rows.flatMap(row => {
      const lengths = new Set(row.map(({ rect }) => Math.round(heightOf(rect) / 2)));
      if (row.length < LEAST_BARS || lengths.size < LEAST_BARS) return [];
      const chart = row.map(({ path }) => path);
      const all = boundsOf(chart);
      const isAtEdge = all[0] < SAME || all[1] < SAME || all[2] > page.width - SAME || all[3] > page.height - SAME;
      return isAtEdge || words.some(word => isInRect(centerOf(word), all)) ? [] : [chart];
    });
  });
}

const turned = ([x1, y1, x2, y2]: Rect): Rect => [y1, x1, y2, x2];

const isNext = (bar: Rect, before: Rect) =>
  Math.abs(bar[1] - before[1]) < SAME &&
  Math.abs(widthOf(bar) - widthOf(before)) < SAME &&
  bar[0] - before[2] < 2 * widthOf(bar);

/** Paths that touch each other, directly or by others. */
function groupsOf(paths: readonly DrawnPath[]): DrawnPath[][] {
  const leaders = paths.map((_, index) => index);
  function leaderOf(index: number): number {
    let leader = index;
    while (leaders[leader] !== leader) {
      leaders[leader] = leaders[leaders[leader] as number] as number;
      leader = leaders[leader] as number;
    }
    return leader;
  }

  const usual = paths.reduce((sum, { rect }) => sum + longerSide(rect), 0) / paths.length;
  const size = clamp(2 * usual, LEAST_CELL, MOST_CELL);
  const cells = new Map<string, number[]>();
  for (const [index, { rect }] of paths.entries()) {
    const [x1, y1, x2, y2] = inflate(rect, GAP).map(side => Math.floor(side / size)) as unknown as Rect;
    for (let x = x1; x <= x2; x++)
      for (let y = y1; y <= y2; y++) {
        const key = `${x} ${y}`;
        const cell = cells.get(key) ?? [];
        for (const other of cell) {
          const [one, two] = [leaderOf(index), leaderOf(other)];
          if (one !== two && touches(rect, (paths[other] as DrawnPath).rect, GAP))
            leaders[Math.max(one, two)] = Math.min(one, two);
        }
        cell.push(index);
        cells.set(key, cell);
      }
  }

  const groups = new Map<number, DrawnPath[]>();
  for (const [index, path] of paths.entries()) {
    const leader = leaderOf(index);
    const group = groups.get(leader);
    if (group) group.push(path);
    else groups.set(leader, [path]);
  }
  return [...groups.values()];
}

function mergeTouching(regions: readonly Rect[]): Rect[] {
  const kept: Rect[] = [];
  for (const region of regions) {
    const at = kept.findIndex(other => touches(region, other, 0));
    if (at < 0) kept.push(region);
    else kept[at] = unionOf(kept[at] as Rect, region);
  }
  return kept.length < regions.length ? mergeTouching(kept) : kept;
}
