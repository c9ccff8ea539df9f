// A table that fills its page goes on on the next one from one of its rows on, as in a word processor.
import { centerOf, dot, vectorBetween } from '../../geometry/geometry';
import { throughRules } from '../../pageObjects/grid';
import { moveAt } from '../../pageObjects/moveAt';
import { type FlowingDrawing, middleOf } from './drawnAround';
import type { FlowInputs } from './pageFlow';
import { type Extents, rectAt } from './pushes';
import { downAt } from './standing';
import type { GrownRow } from './tableRows';

/** The rows of a table that leave its page. */
export interface LeavingRows {
  /** They stand below this height in the file. */
  below: number;
  /** What closes the table above them: each of them has no height any more. */
  shut: readonly GrownRow[];
}

export const ALL_ROWS: LeavingRows = { below: Infinity, shut: [] };

export const isBelow = (item: Extents, { below }: LeavingRows) => middleOf(item) < below;

/** So many rows at least stay, such as a heading and one below it. */
const LEAST_STAYING = 2;
/** In points: rules so near to each other are one, and a row is higher. */
const NEAR = 2;

interface Rows {
  rows?: readonly GrownRow[] | undefined;
  before?: readonly GrownRow[] | undefined;
}

/** Where something of a table stands that has this height in the file, before anything pushes the table. */
export function standsAt(
  { along, drawing: { rect }, aside = [0, 0] }: FlowingDrawing,
  { movedBefore = [], geom: { rotation } }: FlowInputs,
  { rows = [], before = [] }: Rows = {},
) {
  const { parts } = movedBefore.find(({ zone }) => String(zone) === String(rect)) ?? {};
  const down = downAt(rotation, 1);
  const sumBelow = (grown: readonly GrownRow[], at: number) =>
    grown.reduce((sum, { low, by }) => (low > at ? sum + by : sum), 0);
  return (at: number) => {
    const place = vectorBetween(aside, centerOf(rectAt({ along, perp: [at, at] }, rotation)));
    const old = parts ? dot(moveAt(place, { by: [0, 0], parts }), down) : 0;
    return at - old - sumBelow(rows, at) + sumBelow(before, at);
  };
}

/** Nothing where all of it leaves. `heightNow` tells where a height of the file is now, and `end` how far down it may be. */
export function leavingRowsOf(
  { along, rules }: FlowingDrawing,
  { heightNow, end }: { heightNow(at: number): number; end: number },
): LeavingRows | undefined {
  const across = rules.across.map(({ along, perp }) => ({ along, at: perp[1] }));
  const edges = throughRules(across, along);
  const staying = edges.findLastIndex(at => heightNow(at) > end);
  const below = edges[staying];
  if (below === undefined || staying < LEAST_STAYING) return undefined;

  const shut: GrownRow[] = [];
  let last = below;
  for (const { at } of across.toSorted((a, b) => b.at - a.at)) {
    if (at > last - NEAR) continue;
    shut.push({ low: at + 0.5, by: heightNow(at) - heightNow(last) });
    last = at;
  }
  return { below, shut };
}
