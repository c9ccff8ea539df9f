import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';

/** Pixels that hang together and have nearly one shade: the paper inside a frame, or a tinted ground. */
export interface FlatZone {
  label: number;
  box: PixelBox;
  shade: number;
  count: number;
}

/** Between neighbours. */
const MOST_DIFFERENCE = 10;

/**
 * The zones that are so large both ways and don't reach across the picture, from the top. `labels` has for each pixel the
 * one of its zone, and 0 for all others.
 */
export function flatZones(image: GrayImage, leastSide: number) {
  const { width, height, data } = image;
  const { count, starts, firstOf } = joinedRuns(image);
  // By the first run of each zone.
  const lefts = new Int32Array(count).fill(width);
  const rights = new Int32Array(count);
  const bottoms = new Int32Array(count);
  const counts = new Int32Array(count);
  for (let run = 0, row = 0, y = 0; run < count; run++) {
    const start = starts[run] as number;
    const end = starts[run + 1] as number;
    for (; start >= row + width; y++) row += width;
    const first = firstOf(run);
    if (start - row < (lefts[first] as number)) lefts[first] = start - row;
    if (end - 1 - row > (rights[first] as number)) rights[first] = end - 1 - row;
    bottoms[first] = y;
    counts[first] = (counts[first] as number) + end - start;
  }

  const zones: FlatZone[] = [];
  const isFound = new Uint8Array(count);
  for (let run = 0; run < count; run++) {
    const x0 = lefts[run] as number;
    const x1 = rights[run] as number;
    const across = x1 - x0 + 1;
    if (across < leastSide || across === width) continue;
    const start = starts[run] as number;
    const y0 = Math.floor(start / width);
    const y1 = bottoms[run] as number;
    const down = y1 - y0 + 1;
    if (down < leastSide || down === height) continue;
    isFound[run] = 1;
    zones.push({ label: run + 1, box: { x0, x1, y0, y1 }, shade: data[start] as number, count: counts[run] as number });
  }

  const labels = new Int32Array(data.length);
  for (let run = 0; run < count; run++) {
    const first = firstOf(run);
    if (isFound[first]) labels.fill(first + 1, starts[run], starts[run + 1]);
  }
  return { zones, labels };
}

/** Pixels of nearly one shade that follow each other in a row, and what hangs together of them. */
function joinedRuns({ width, height, data }: GrayImage) {
  // One more, for the end of the last.
  const starts = new Int32Array(data.length + 1);
  const parents = new Int32Array(data.length);
  function firstOf(run: number) {
    let first = run;
    while (parents[first] !== first) {
      // Half of the way, the next time.
      const next = parents[parents[first] as number] as number;
      parents[first] = next;
      first = next;
    }
    return first;
  }
  function areJoined(from: number, to: number) {
    for (let at = from; at < to; at++)
      if (Math.abs((data[at] as number) - (data[at - width] as number)) <= MOST_DIFFERENCE) return true;
    return false;
  }

  let count = 0;
  let above = 0;
  for (let y = 0, at = 0; y < height; y++) {
    const [end, ofRow] = [at + width, count];
    while (at < end) {
      const start = at;
      do at++;
      while (at < end && Math.abs((data[at] as number) - (data[at - 1] as number)) <= MOST_DIFFERENCE);
      const run = count++;
      starts[run] = start;
      starts[count] = at;
      parents[run] = run;
      if (y === 0) continue;
      // Runs of the row above that end before this one begins are done with.
      while ((starts[above + 1] as number) + width <= start) above++;
      for (let other = above; other < ofRow && (starts[other] as number) + width < at; other++) {
        const from = Math.max(start, (starts[other] as number) + width);
        const to = Math.min(at, (starts[other + 1] as number) + width);
        if (!areJoined(from, to)) continue;
        const one = firstOf(run);
        const two = firstOf(other);
        parents[Math.max(one, two)] = Math.min(one, two);
      }
    }
  }
  return { count, starts, firstOf };
}
