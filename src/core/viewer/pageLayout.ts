// Where the pages lie in a scrolling view, in pixels. Nothing is measured: only the pages near the view are in the page.
import type { Point, Rect, Size } from '../geometry/geometry';

/** Between pages, and around them all. */
export const PAGE_GAP = 16;

export interface Box extends Size {
  left: number;
  top: number;
}

export interface PlacedBox extends Box {
  /** The position of its page in the document. */
  index: number;
  /** The lower edge of its row: unlike that of the boxes, it never decreases. */
  rowBottom: number;
}

export interface PageLayout extends Size {
  /** Of consecutive pages. */
  boxes: readonly PlacedBox[];
}

export interface Arrangement {
  scale: number;
  twoPages: boolean;
  coverPage: boolean;
  /** Consecutive positions; all pages when absent. */
  shownPages?: readonly number[];
  viewWidth: number;
  /** Pages begin on whole pixels of the screen, or their pictures would be blurred. */
  pixelRatio: number;
}

/** The positions of the two pages that face each other. The second may lie beyond the last page. */
export function pairOf(index: number, coverPage: boolean): number[] {
  const left = index - ((index + Number(coverPage)) % 2);
  return left < 0 ? [0] : [left, left + 1];
}

/** `sizes` are those of the pages as they are shown at scale 1. */
export function layoutPages(sizes: readonly Size[], arrangement: Arrangement): PageLayout {
  const { scale, twoPages, coverPage, shownPages, viewWidth, pixelRatio } = arrangement;
  const snap = (length: number) => Math.round(length * pixelRatio) / pixelRatio;
  const pages = (shownPages ?? [...sizes.keys()]).flatMap(index => {
    const size = sizes[index];
    const isRight = twoPages && (index + Number(coverPage)) % 2 === 1;
    return size ? { index, isRight, width: size.width * scale, height: size.height * scale } : [];
  });

  const widest = (right: boolean) =>
    pages.reduce((most, page) => (page.isRight === right ? Math.max(most, page.width) : most), 0);
  // A page that faces none keeps its side.
  const [leftColumn, rightColumn] = [widest(false) || widest(true), widest(true) || widest(false)];
  const columns = twoPages ? leftColumn + PAGE_GAP + rightColumn : leftColumn;
  const width = Math.max(viewWidth, columns + 2 * PAGE_GAP);
  const spine = (width - columns) / 2 + leftColumn;

  let bottom = 0;
  let top = 0;
  const boxes = pages.map(({ index, isRight, ...size }, at): PlacedBox => {
    if (!isRight || at === 0) {
      const facing = twoPages && !isRight ? pages[at + 1] : undefined;
      top = snap(bottom + PAGE_GAP);
      bottom = top + Math.max(size.height, facing?.height ?? 0);
    }
    const left = !twoPages ? (width - size.width) / 2 : isRight ? spine + PAGE_GAP : spine - size.width;
    return { index, left: snap(left), top, ...size, rowBottom: bottom };
  });
  return { boxes, width, height: bottom + PAGE_GAP };
}

/** Nothing for a page that is not laid out. */
export const boxAt = ({ boxes }: PageLayout, index: number): PlacedBox | undefined =>
  boxes[index - (boxes[0]?.index ?? 0)];

/** The boxes of some stretches of positions, each once, from the first on. */
export function boxesIn({ boxes }: PageLayout, spans: Iterable<readonly [first: number, last: number]>): PlacedBox[] {
  const offset = boxes[0]?.index ?? 0;
  const ranks = new Set<number>();
  for (const [first, last] of spans) {
    const end = Math.min(last - offset, boxes.length - 1);
    for (let rank = Math.max(first - offset, 0); rank <= end; rank++) ranks.add(rank);
  }
  return Array.from(ranks)
    .sort((a, b) => a - b)
    .map(rank => boxes[rank] as PlacedBox);
}

/** The rank of the first box whose row ends below a height; the number of boxes when none does. */
function firstRowBelow(boxes: readonly PlacedBox[], y: number) {
  let [low, high] = [0, boxes.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((boxes[middle] as PlacedBox).rowBottom > y) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** The first page that ends below a height. */
export function pageAtLine({ boxes }: PageLayout, y: number): PlacedBox | undefined {
  const first = firstRowBelow(boxes, y);
  return boxes.slice(first, first + 2).find(box => box.top + box.height > y);
}

/** The first and the last position of the rows between two heights; the last is the smaller when there is none. */
export function pagesBetween({ boxes }: PageLayout, top: number, bottom: number): [first: number, last: number] {
  const first = firstRowBelow(boxes, top);
  let end = first;
  while ((boxes[end]?.top ?? Infinity) < bottom) end++;
  const offset = boxes[0]?.index ?? 0;
  return [offset + first, offset + end - 1];
}

export const pageAt = ({ boxes }: PageLayout, point: Point) => nearestBox(boxes, point);

/** The one under a point, or the nearest: rather one beside it than one above or below. */
export function nearestBox<Item extends Box>(boxes: readonly Item[], [x, y]: Point): Item | undefined {
  const outside = (value: number, start: number, length: number) => Math.max(start - value, value - start - length, 0);
  const distance = (box: Box) => 4 * outside(y, box.top, box.height) + outside(x, box.left, box.width);
  return boxes.reduce<Item | undefined>(
    (nearest, box) => (nearest && distance(nearest) <= distance(box) ? nearest : box),
    undefined,
  );
}

export const rectOfBox = ({ left, top, width, height }: Box): Rect => [left, top, left + width, top + height];

export const boxOfRect = ([x1, y1, x2, y2]: Rect): Box => ({ left: x1, top: y1, width: x2 - x1, height: y2 - y1 });
