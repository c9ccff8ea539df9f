import { mm } from '../sheetFormats';
import type { ClearZone } from './registrationMarks';

interface Run {
  from: number;
  to: number;
}

/** What a margin has no room for: the lines that cross it, and the registration mark. */
export function busyRuns(xs: readonly number[], zone: ClearZone | null): Run[] {
  const runs = xs.map(x => ({ from: x - mm(1), to: x + mm(1) }));
  return zone ? [...runs, { from: zone.x - zone.clear, to: zone.x + zone.clear }] : runs;
}

/** Where something of this size may start in a margin; at its beginning when there is no room for it. */
export function freeRun(size: number, busy: readonly Run[], width: number): number {
  const first = mm(3);
  let start = first;
  for (const { from, to } of busy.toSorted((a, b) => a.from - b.from)) {
    if (from >= start + size) break;
    start = Math.max(start, to);
  }
  return start + size <= width - mm(3) ? start : first;
}
