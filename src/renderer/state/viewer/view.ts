// A scrolling view of pages, and how it keeps the reader's place. Boxes and points are in the pixels of its content.

import type { PageRef } from '../../../core/document/pageRef';
import type { Matrix, Point } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import {
  type Box,
  boxAt,
  PAGE_GAP,
  type PageLayout,
  type PlacedBox,
  pageAtLine,
} from '../../../core/viewer/pageLayout';
import { type DocumentSource, sizeIn, unitIn } from '../../pdf/opening/source';

/** What is laid out, and whom the view tells. The further views of a split window tell nobody. */
export interface ViewInputs {
  pages: readonly PageRef[];
  source(id: string): DocumentSource | undefined;
  layout: PageLayout;
  scale: number;
  /** The positions shown page by page; absent while pages follow each other. */
  shownPages?: readonly number[];
  /** The zoom shows a page in its whole height. */
  fitPage?: boolean;
  fitRequest?: number;
  handClick?: 'none' | 'next' | 'scroll';

  onCurrentPage?(index: number): void;
  onZoom?(scale: number): void;
  onPageStep?(direction: 1 | -1): void;
  onMissingTarget?(): void;
}

/** A point of a page, at scale 1 from its corner, and where in the view it is to stay. */
export interface Anchor {
  index: number;
  point: Point;
  spot: Point;
}

/** Where the view is to scroll for a page. What is absent stays. */
export type Destination = (box: PlacedBox) => { left?: number; top?: number };

export interface View {
  readonly element: HTMLElement;
  inputs: ViewInputs;
  /** What the user is reading: it keeps its place when the layout changes. */
  reading?: { pageId: string; index: number; point: Point; isAtTop: boolean };
  /** The page that a move has led to is the current one until the view is scrolled, though another be at the line. */
  arrival?: { pageId: string; top: number };
  /** A zoom that is asked for and not yet laid out. */
  zooming?: { scale: number; anchor: Anchor };
  /** A move that waits for its page to be shown. */
  moving?: { index: number; to: Destination };
}

export const viewBox = ({ element }: View): Box => ({
  left: element.scrollLeft,
  top: element.scrollTop,
  width: element.clientWidth,
  height: element.clientHeight,
});

/** The reading line lies a third down the view. */
export const readingSpot = ({ element }: View): Point => [element.clientWidth / 2, element.clientHeight / 3];

/** A point of the window, from the corner of the view. */
export function spotOf({ element }: View, { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Point {
  const { left, top } = element.getBoundingClientRect();
  return [clientX - left, clientY - top];
}

export const contentPoint = ({ element }: View, [x, y]: Point): Point => [
  element.scrollLeft + x,
  element.scrollTop + y,
];

/** From page space to pixels from the corner of the page's box. */
export function transformOf({ inputs }: View, index: number): Matrix | undefined {
  const page = inputs.pages[index];
  const size = page && sizeIn(inputs.source(page.sourceId), page);
  return size && displayTransform(size, page.rotation, inputs.scale);
}

/** How many points one unit of a page is. */
export function unitAt({ inputs }: View, index: number | undefined): number {
  const page = inputs.pages[index ?? -1];
  return page ? unitIn(inputs.source(page.sourceId), page) : 1;
}

const positionOf = ({ inputs }: View, pageId: string) => inputs.pages.findIndex(page => page.id === pageId);

export function currentBox(view: View): PlacedBox | undefined {
  const { arrival, element, inputs } = view;
  if (arrival && Math.abs(arrival.top - element.scrollTop) >= 1) view.arrival = undefined;
  return (
    (view.arrival && boxAt(inputs.layout, positionOf(view, view.arrival.pageId))) ??
    pageAtLine(inputs.layout, contentPoint(view, readingSpot(view))[1]) ??
    inputs.layout.boxes[0]
  );
}

export function anchorAt(view: View, box: PlacedBox, spot: Point): Anchor {
  const [x, y] = contentPoint(view, spot);
  const { scale } = view.inputs;
  return { index: box.index, point: [(x - box.left) / scale, (y - box.top) / scale], spot };
}

/** After every scroll and move. */
export function notePlace(view: View) {
  const { pages, shownPages, onCurrentPage } = view.inputs;
  const box = currentBox(view);
  const page = box && pages[box.index];
  if (!page) return;
  const isAtTop = Math.abs(view.element.scrollTop - pageTop(box).top) < 1;
  view.reading = { pageId: page.id, isAtTop, ...anchorAt(view, box, readingSpot(view)) };
  // Page by page it is the window that says which is current.
  if (!shownPages) onCurrentPage?.(box.index);
}

/** With the margin above it, as the first page has at the start. */
export const pageTop = (box: PlacedBox) => ({ top: box.top - PAGE_GAP });

export function arrive(view: View, box: PlacedBox, to: Destination) {
  view.element.scrollTo(to(box));
  view.arrival = { pageId: view.inputs.pages[box.index]?.id ?? '', top: view.element.scrollTop };
  notePlace(view);
}

function holdAnchor({ element, inputs: { scale } }: View, box: Box, [x, y]: Point, spot: Point) {
  element.scrollTo({ left: box.left + x * scale - spot[0], top: box.top + y * scale - spot[1] });
}

const sameBox = (a: Box | undefined, b: Box) =>
  a?.left === b.left && a.top === b.top && a.width === b.width && a.height === b.height;

/** Once the pages have their new places, and before they are painted: the old place is never seen at the new size. */
export function relayOut(view: View, inputs: ViewInputs) {
  const { inputs: before, reading, zooming, moving, arrival } = view;
  view.inputs = inputs;
  const { layout } = inputs;
  const refit = inputs.fitRequest !== before.fitRequest;
  if (layout === before.layout && !refit) return;
  const rescaled = inputs.scale !== before.scale;
  view.zooming = undefined;
  view.moving = undefined;

  const awaited = moving && boxAt(layout, moving.index);
  if (awaited) return arrive(view, awaited, moving.to);

  const zoomed = zooming && rescaled && boxAt(layout, zooming.anchor.index);
  if (zoomed) {
    holdAnchor(view, zoomed, zooming.anchor.point, zooming.anchor.spot);
    return notePlace(view);
  }
  if (!reading) return notePlace(view);

  const position = positionOf(view, reading.pageId);
  const box = boxAt(layout, position);
  if (!box) {
    // The page is gone, or no longer shown: the one in its place is read from its top.
    const next = boxAt(layout, Math.min(reading.index, inputs.pages.length - 1)) ?? layout.boxes[0];
    return next && arrive(view, next, pageTop);
  }

  const old = boxAt(before.layout, reading.index);
  if (refit || (inputs.fitPage && (rescaled || old?.height !== box.height))) return arrive(view, box, pageTop);
  if (!sameBox(old, box)) holdAnchor(view, box, reading.point, readingSpot(view));
  // Who sees a page from its top wants to read on from there.
  if (rescaled && reading.isAtTop) return arrive(view, box, pageTop);
  if (arrival && !rescaled) view.arrival = { ...arrival, top: view.element.scrollTop };
  notePlace(view);
}
