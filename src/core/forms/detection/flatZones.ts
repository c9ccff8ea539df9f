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
export function flatZones({ width, height, data }: GrayImage, leastSide: number) {
  const { labels, count } = labelPixels({ width, height, data });
  const firsts = new Int32Array(count).fill(-1);
  const [lefts, rights, bottoms, counts] = [
    new Int32Array(count).fill(width),
    new Int32Array(count),
    new Int32Array(count),
    new Int32Array(count),
  ];
  for (let y = 0, at = 0; y < height; y++) {
    const end = at + width;
    while (at < end) {
      const [start, label] = [at, labels[at] as number];
      do at++;
      while (at < end && labels[at] === label);
      const left = start - y * width;
      const right = left + at - start - 1;
      if ((firsts[label] as number) < 0) firsts[label] = start;
      if (left < (lefts[label] as number)) lefts[label] = left;
      if (right > (rights[label] as number)) rights[label] = right;
      bottoms[label] = y;
      counts[label] = (counts[label] as number) + at - start;
    }
  }

  const zones: FlatZone[] = [];
  for (let label = 0; label < count; label++) {
    const first = firsts[label] as number;
    const [x0, x1, y1] = [lefts[label] as number, rights[label] as number, bottoms[label] as number];
    const y0 = Math.floor(first / width);
    if (Math.min(x1 - x0, y1 - y0) + 1 < leastSide) continue;
    zones.push({ label, box: { x0, x1, y0, y1 }, shade: data[first] as number, count: counts[label] as number });
  }
  return { zones, labels };
}

/** They count from 0, in the order of their first pixels. */
function labelPixels({ width, height, data }: GrayImage) {
  // Until the end each pixel names an earlier one of its zone, and the first one itself.
  const labels = new Int32Array(width * height);
  function firstOf(pixel: number) {
    let first = pixel;
    while (labels[first] !== first) {
      // Half of the way, the next time.
      const next = labels[labels[first] as number] as number;
      labels[first] = next;
      first = next;
    }
    return first;
  }
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const shade = data[at] as number;
      const isLikeLeft = x > 0 && Math.abs(shade - (data[at - 1] as number)) <= MOST_DIFFERENCE;
      const isLikeAbove = y > 0 && Math.abs(shade - (data[at - width] as number)) <= MOST_DIFFERENCE;
      const [left, above] = [at - 1, at - width];
      if (!isLikeLeft) labels[at] = isLikeAbove ? (labels[above] as number) : at;
      else if (!isLikeAbove || labels[left] === labels[above]) labels[at] = labels[left] as number;
      else {
        const [one, other] = [firstOf(left), firstOf(above)];
        const first = Math.min(one, other);
        labels[Math.max(one, other)] = first;
        labels[at] = first;
      }
    }
  }
  let count = 0;
  for (let at = 0; at < labels.length; at++) {
    const named = labels[at] as number;
    labels[at] = named === at ? count++ : (labels[named] as number);
  }
  return { labels, count };
}
