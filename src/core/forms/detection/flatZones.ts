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

/** The zones that are so large both ways, from the top, and for each pixel the label of its own. */
export function flatZones(image: GrayImage, leastSide: number) {
  const { width, data } = image;
  const { count, starts, firstOf } = joinedRuns(image);
  const labels = new Int32Array(data.length);
  // By label: that of a zone is the number of its first run.
  const [lefts, rights] = [new Int32Array(count).fill(width), new Int32Array(count)];
  const [bottoms, counts] = [new Int32Array(count), new Int32Array(count)];
  for (let run = 0, y = 0; run < count; run++) {
    const [start, end, label] = [starts[run] as number, starts[run + 1] as number, firstOf(run)];
    for (let at = start; at < end; at++) labels[at] = label;
    while (start >= (y + 1) * width) y++;
    const [left, right] = [start - y * width, end - 1 - y * width];
    if (left < (lefts[label] as number)) lefts[label] = left;
    if (right > (rights[label] as number)) rights[label] = right;
    bottoms[label] = y;
    counts[label] = (counts[label] as number) + end - start;
  }

  const zones: FlatZone[] = [];
  for (let label = 0; label < count; label++) {
    const [x0, x1, y1] = [lefts[label] as number, rights[label] as number, bottoms[label] as number];
    if (x1 - x0 + 1 < leastSide) continue;
    const start = starts[label] as number;
    const y0 = Math.floor(start / width);
    if (y1 - y0 + 1 < leastSide) continue;
    zones.push({ label, box: { x0, x1, y0, y1 }, shade: data[start] as number, count: counts[label] as number });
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
      // Those above that end before this one begins are done with.
      while ((starts[above + 1] as number) + width <= start) above++;
      for (let other = above; other < ofRow && (starts[other] as number) + width < at; other++) {
        const from = Math.max(start, (starts[other] as number) + width);
        const to = Math.min(at, (starts[other + 1] as number) + width);
        if (!areJoined(from, to)) continue;
        const [one, two] = [firstOf(run), firstOf(other)];
        parents[Math.max(one, two)] = Math.min(one, two);
      }
    }
  }
  return { count, starts, firstOf };
}
