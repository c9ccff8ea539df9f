/** How PNG files write a byte: as its difference from its neighbours (ISO 15948, 9.2). */
export const FILTER_ID = { none: 0, sub: 1, up: 2, average: 3, paeth: 4 };
export type PngFilter = keyof typeof FILTER_ID;

/**
 * Writes a line to `to`, first its filter. Without a filter it gets the one that leaves the smallest differences. Both
 * lines begin with a pixel of zeros.
 */
export function writeFiltered(
  line: Uint8Array,
  above: Uint8Array,
  pixelBytes: number,
  filter: number | undefined,
  to: Uint8Array,
  at: number,
) {
  const chosen = filter ?? cheapest(line, above, pixelBytes);
  to[at] = chosen;
  const start = at + 1 - pixelBytes;
  for (let index = pixelBytes; index < line.length; index++)
    to[start + index] = (line[index] as number) - expected(line, above, index, pixelBytes, chosen);
}

/** Puts a filtered line back, whose bytes are differences until then. Both lines begin with a pixel of zeros. */
export function unfilter(line: Uint8Array, above: Uint8Array, pixelBytes: number, filter: number) {
  for (let index = pixelBytes; index < line.length; index++)
    line[index] = (line[index] as number) + expected(line, above, index, pixelBytes, filter);
}

function expected(line: Uint8Array, above: Uint8Array, index: number, pixelBytes: number, filter: number): number {
  const left = line[index - pixelBytes] as number;
  const up = above[index] as number;
  if (filter === FILTER_ID.sub) return left;
  if (filter === FILTER_ID.up) return up;
  if (filter === FILTER_ID.average) return (left + up) >> 1;
  return filter === FILTER_ID.paeth ? paeth(left, up, above[index - pixelBytes] as number) : 0;
}

function cheapest(line: Uint8Array, above: Uint8Array, pixelBytes: number) {
  let [none, sub, up, average, predicted] = [0, 0, 0, 0, 0];
  for (let index = pixelBytes; index < line.length; index++) {
    const value = line[index] as number;
    const a = line[index - pixelBytes] as number;
    const b = above[index] as number;
    const corner = above[index - pixelBytes] as number;
    none += cost(value);
    // As on most of a page.
    if (value === a && value === b && value === corner) continue;
    sub += cost(value - a);
    up += cost(value - b);
    average += cost(value - ((a + b) >> 1));
    predicted += cost(value - paeth(a, b, corner));
  }
  const costs = [none, sub, up, average, predicted];
  return costs.indexOf(Math.min(...costs));
}

/** Of a difference that is written as one byte: how far it is from 0. */
function cost(difference: number) {
  const signed = (difference << 24) >> 24;
  return signed < 0 ? -signed : signed;
}

/** The neighbour that is nearest to `left + up - corner`. */
function paeth(left: number, up: number, corner: number) {
  const [toLeft, toUp, toCorner] = [Math.abs(up - corner), Math.abs(left - corner), Math.abs(left + up - 2 * corner)];
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}
