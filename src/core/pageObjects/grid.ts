// The rules that part a table into rows.
import type { Rect } from '../geometry/geometry';

/** In points: what is thinner is a rule. */
const THICK = 3;
/** Rules so near to each other are one. */
const NEAR = 2;
/** Of the width of the table: producers leave small gaps where rules cross. */
const WHOLE = 0.95;
/** Of the height: the rows of a table are lower, those of a frame around a page may be higher. */
const [LEAST_ROWS, HIGHEST_ROW] = [3, 0.5];

export const isRule = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) < THICK;

type Range = readonly [from: number, to: number];

/** A rule as it lies along the rows, and the height at which it does. */
export interface LevelRule {
  along: Range;
  at: number;
}

/** From top to bottom, where rules go through from one side to the other. */
export function throughRules(rules: readonly LevelRule[], [from, to]: Range): number[] {
  const heights: { at: number; parts: Range[] }[] = [];
  for (const { at, along } of rules.toSorted((a, b) => b.at - a.at)) {
    const last = heights.at(-1);
    if (last && last.at - at < NEAR) last.parts.push(along);
    else heights.push({ at, parts: [along] });
  }
  return heights.flatMap(({ at, parts }) => {
    let [covered, end] = [0, from];
    for (const [left, right] of parts.sort((a, b) => a[0] - b[0])) {
      covered += Math.max(0, Math.min(right, to) - Math.max(left, end));
      end = Math.max(end, right);
    }
    return covered > WHOLE * (to - from) ? at : [];
  });
}

/** Whether these rules part it into rows, whichever way the page is turned. */
export const isGrid = ([x1, y1, x2, y2]: Rect, rules: readonly Rect[]) =>
  hasRows(
    rules.map(([left, low, right, high]) => ({ along: [left, right], at: (low + high) / 2 })),
    [x1, x2],
    y2 - y1,
  ) ||
  hasRows(
    rules.map(([left, low, right, high]) => ({ along: [low, high], at: (left + right) / 2 })),
    [y1, y2],
    x2 - x1,
  );

function hasRows(rules: readonly LevelRule[], width: Range, height: number) {
  const edges = throughRules(rules, width);
  const rows = edges.slice(1).map((at, index) => (edges[index] as number) - at);
  const total = rows.reduce((sum, row) => sum + row, 0);
  return rows.length >= LEAST_ROWS && total > WHOLE * height && Math.max(...rows) < HIGHEST_ROW * height;
}
