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
  const labels = labelPixels({ width, height, data });
  // Of the pixel that has given its label to a zone: there are as many as pixels at most.
  const rights = new Int32Array(labels.length);
  const lefts = new Int32Array(labels.length).fill(width);
  const bottoms = new Int32Array(labels.length);
  const counts = new Int32Array(labels.length);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const label = labels[at] as number;
      if (x < (lefts[label] as number)) lefts[label] = x;
      if (x > (rights[label] as number)) rights[label] = x;
      bottoms[label] = y;
      counts[label] = (counts[label] as number) + 1;
    }
  }

  const zones: FlatZone[] = [];
  for (let label = 0; label < labels.length; label++) {
    const count = counts[label] as number;
    if (count < leastSide) continue;
    const box = {
      x0: lefts[label] as number,
      x1: rights[label] as number,
      y0: Math.floor(label / width),
      y1: bottoms[label] as number,
    };
    if (Math.min(box.x1 - box.x0, box.y1 - box.y0) + 1 < leastSide) continue;
    zones.push({ label, box, shade: data[label] as number, count });
  }
  return { zones, labels };
}

/** The label of a zone is the place of its first pixel. */
function labelPixels({ width, height, data }: GrayImage): Int32Array {
  const labels = new Int32Array(width * height);
  function firstOf(pixel: number) {
    let first = pixel;
    while (labels[first] !== first) {
      const next = labels[labels[first] as number] as number;
      labels[first] = next;
      first = next;
    }
    return first;
  }
  const isLike = (a: number, b: number) => Math.abs((data[a] as number) - (data[b] as number)) <= MOST_DIFFERENCE;

  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const isLikeLeft = x > 0 && isLike(at, at - 1);
      const isLikeAbove = y > 0 && isLike(at, at - width);
      // Mostly both belong to one zone already.
      const isOneZone = isLikeLeft && isLikeAbove && labels[at - 1] === labels[at - width];
      const left = isLikeLeft ? firstOf(at - 1) : at;
      const above = isLikeAbove && !isOneZone ? firstOf(at - width) : left;
      const first = Math.min(left, above);
      labels[at] = first;
      labels[left] = first;
      labels[above] = first;
    }
  }
  for (let at = 0; at < labels.length; at++) labels[at] = labels[labels[at] as number] as number;
  return labels;
}
