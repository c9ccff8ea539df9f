import type { Size } from './geometry';
import { PAGE_FORMAT_LABELS, PAGE_FORMAT_SIZES } from './pageFormats';

export interface SizeGroup {
  /** The size of the first page, in points. */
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

/** And what their sides may differ by, in points. */
const PAPERS = [
  ['A4', 2],
  ['A3', 2],
  ['A5', 2],
  ['Letter', 0],
] as const;

/** Nothing for a size that has no usual name. */
export function paperName({ width, height }: Size): string | undefined {
  const [shorter, longer] = [Math.min(width, height), Math.max(width, height)];
  const found = PAPERS.find(([format, tolerance]) => {
    const [a, b] = PAGE_FORMAT_SIZES[format];
    return isClose(shorter, Math.round(a), tolerance) && isClose(longer, Math.round(b), tolerance);
  });
  return found && PAGE_FORMAT_LABELS[found[0]];
}
