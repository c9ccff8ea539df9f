import { french } from '../i18n';
import type { Size } from './geometry';

export interface SizeGroup {
  /** That of the first, in points. */
  size: Size;
  count: number;
}

const isClose = (a: number, b: number, tolerance: number) => Math.abs(Math.round(a) - b) <= tolerance;

/** In the order in which they appear. A difference of a point is none. */
export function groupSizes(sizes: readonly Size[]): SizeGroup[] {
  const groups: SizeGroup[] = [];
  for (const shown of sizes) {
    const [width, height] = [Math.round(shown.width), Math.round(shown.height)];
    const group = groups.find(({ size }) => isClose(size.width, width, 1) && isClose(size.height, height, 1));
    if (group) group.count++;
    else groups.push({ size: shown, count: 1 });
  }
  return groups;
}

/** By their shorter and longer side in points, and what these may differ by. */
const PAPERS = [
  ['A4', 595, 842, 2],
  ['A3', 842, 1191, 2],
  ['A5', 420, 595, 2],
  [french('Lettre US'), 612, 792, 0],
] as const;

/** Nothing for a size that has no usual name. */
export function paperName({ width, height }: Size): string | undefined {
  const [shorter, longer] = [Math.min(width, height), Math.max(width, height)];
  return PAPERS.find(([, a, b, tolerance]) => isClose(shorter, a, tolerance) && isClose(longer, b, tolerance))?.[0];
}
