import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';

/** Pixels that hang together and have nearly one shade: the paper inside a frame, or a tinted ground. */
export interface FlatZone extends PixelBox {
  /** Of its first pixel. */
  shade: number;
  /** The first pixel's place. */
  first: number;
  count: number;
}

/** Between neighbours. */
const MOST_DIFFERENCE = 10;

/** Those that are at least so large, both ways, by their first pixels. `zoneAt` tells which one a pixel belongs to. */
export function flatZones({ width, height, data }: GrayImage, leastSide: number) {
  const labels = new Int32Array(width * height);
  let parents = new Int32Array(1 << 16);
  let count = 0;
  function rootOf(label: number) {
    let root = label;
    while (parents[root] !== root) root = parents[root] = parents[parents[root] as number] as number;
    return root;
  }
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const shade = data[at] as number;
      const isLikeLeft = x > 0 && Math.abs(shade - (data[at - 1] as number)) <= MOST_DIFFERENCE;
      const isLikeAbove = y > 0 && Math.abs(shade - (data[at - width] as number)) <= MOST_DIFFERENCE;
      if (isLikeLeft) {
        const left = (labels[at] = labels[at - 1] as number);
        if (!isLikeAbove || left === labels[at - width]) continue;
        const [one, other] = [rootOf(left), rootOf(labels[at - width] as number)];
        if (one < other) parents[other] = one;
        else parents[one] = other;
      } else if (isLikeAbove) labels[at] = labels[at - width] as number;
      else {
        if (count === parents.length) {
          const more = new Int32Array(2 * count);
          more.set(parents);
          parents = more;
        }
        parents[count] = count;
        labels[at] = count++;
      }
    }
  }

  const [x0, x1, y0, y1, counts, firsts] = Array.from({ length: 6 }, () => new Int32Array(count)) as [
    Int32Array, Int32Array, Int32Array, Int32Array, Int32Array, Int32Array,
  ];
  x0.fill(width);
  y0.fill(-1);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const zone = (labels[at] = rootOf(labels[at] as number));
      if (y0[zone] === -1) {
        y0[zone] = y;
        firsts[zone] = at;
      }
      if (x < (x0[zone] as number)) x0[zone] = x;
      if (x > (x1[zone] as number)) x1[zone] = x;
      y1[zone] = y;
      counts[zone] = (counts[zone] as number) + 1;
    }
  }
  const zones: (FlatZone & { label: number })[] = [];
  for (let zone = 0; zone < count; zone++) {
    const box = { x0: x0[zone] as number, x1: x1[zone] as number, y0: y0[zone] as number, y1: y1[zone] as number };
    if (!counts[zone] || box.x1 - box.x0 + 1 < leastSide || box.y1 - box.y0 + 1 < leastSide) continue;
    zones.push({ ...box, count: counts[zone] as number, first: firsts[zone] as number, shade: data[firsts[zone] as number] as number, label: zone });
  }
  return { zones, labels };
}
