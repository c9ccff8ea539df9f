import type { PageRef } from '../../../core/document/pageRef';
import type { Point, Rect, Size } from '../../../core/geometry/geometry';
import { displaySize, pageSize } from '../../../core/geometry/pageSize';
import { pairOf } from '../../../core/viewer/pageLayout';
import type { VisibleArea } from '../../../core/viewer/viewFrame';
import type { Spot } from '../../../core/viewer/viewHistory';
import { scaleFor, scrollableScale, type Zoom } from '../../../core/viewer/zoom';
import type { DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';
import { readStored, removeStored, writeStored } from '../storage/storage';

/** How the user wants the pages shown. */
export const viewSettings = defineSlice({
  zoom: { mode: 'page' } as Zoom,
  /** Each increase asks the viewer to fit the page again, though the zoom is the same. */
  fitRequest: 0,
  twoPages: false,
  continuous: true,
  /** With two pages, the first stands alone. */
  coverPage: false,
  /** Of the display alone, clockwise: 0, 90, 180 or 270. */
  viewRotation: 0,
  /** Into two views, one above the other or side by side, or into four. */
  split: 'none' as 'none' | 'h' | 'v' | 'quad',
});

export type ViewSettings = ReturnType<typeof viewSettings.load>;

/** What the viewer reports. */
export const viewPosition = defineSlice({
  /** The index of the current page. */
  current: 0,
  /** The page is scrolled to its very top. */
  atStart: true,
});

export const viewDialogs = defineSlice({ zoomTo: false, viewAids: false });

/** The room for a page, in pixels. */
export const viewRoom = defineSlice({ available: { width: 800, height: 600 } as Size, pixelRatio: 1 });

/** Changes with every scroll: only the frames on the thumbnails read it. */
export const viewArea = defineSlice({ area: null as VisibleArea | null });

export function isInView(app: AppWindow, index: number) {
  const { area } = app.get(viewArea);
  return !!area && [area, ...area.others].some(seen => seen.index === index);
}

/** What moves the view. Positions count from 0; points and rectangles are in page space. */
export interface ViewerHandle {
  /** The next four enter the view that they leave in the history, and make their page the current one. */
  scrollToPage(index: number): void;
  /** To the page's top without a point. A quiet move is none for the history. */
  showPage(index: number, point?: Point | null, quiet?: boolean): void;
  /** To a page of an opened file. Gives its number in the document; nothing when it has left it. */
  showTarget(sourceId: string, target: { pageIndex: number; point?: Point | null }): number | undefined;
  scrollToRect(index: number, rect: Rect): void;

  viewSpot(): Spot | undefined;
  /** False when there is no such view. */
  viewBack(): boolean;
  viewForward(): boolean;

  zoomToRect(index: number, rect: Rect, widthOnly?: boolean): void;
  /** The next two bring a point of a page, in fractions of it as shown, to the top left corner of the view. */
  panTo(index: number, fx: number, fy: number): void;
  zoomFrame(index: number, fx: number, fy: number, factor: number): void;
}

/** The handle of the main view, while one is shown. */
export const mainViewer = defineSlice({ handle: null as ViewerHandle | null });

export const viewer = (app: AppWindow) => app.get(mainViewer).handle;

export const goTo = (app: AppWindow, index: number) => viewer(app)?.scrollToPage(index);

export const zoomTo = (app: AppWindow, scale: number) => app.set(viewSettings, { zoom: { mode: 'scale', scale } });

/** The pages with the rotation of the view added: to be shown, never to be put back into the document. */
export const displayPages = derive(
  ({ get }) => [get(documentState).pages, get(viewSettings).viewRotation],
  (pages, turn) => (turn ? pages.map(page => ({ ...page, rotation: (page.rotation + turn) % 360 })) : pages),
);

const A4 = pageSize([0, 0, 595, 842]);

/** Of each page as it is shown, at scale 1. */
export function shownSizes(pages: readonly PageRef[], sources: readonly DocumentSource[]) {
  const sizes = new Map(sources.map(source => [source.id, source.sizes]));
  return pages.map(page => displaySize(page.size ?? sizes.get(page.sourceId)?.[page.pageIndex] ?? A4, page.rotation));
}

export const displaySizes = derive(({ get }) => [get(displayPages), get(documentState).sources], shownSizes);

/** Pixels per point. */
export const viewScale = derive(
  ({ get }) => [get(viewSettings).zoom, get(viewSettings).twoPages, get(displaySizes), get(viewRoom)],
  (zoom, twoPages, sizes, { available, pixelRatio }) =>
    Math.min(scaleFor(zoom, sizes, available, twoPages), scrollableScale(sizes, pixelRatio)),
);

/** The positions shown page by page; nothing while pages follow each other. */
export const shownPages = derive(
  ({ get }) => {
    const { continuous, twoPages, coverPage } = get(viewSettings);
    const { current } = get(viewPosition);
    const [first, second] = continuous ? [] : twoPages ? pairOf(current, coverPage) : [current];
    return [first, second];
  },
  (first, second) => (first === undefined ? undefined : second === undefined ? [first] : [first, second]),
);

export const HAND_KEY = 'ostrel.main.clic';

/** What a click without a drag does with the hand. */
export function loadHandClick() {
  const stored = readStored(HAND_KEY);
  return stored === 'next' || stored === 'scroll' ? stored : 'none';
}

export const saveHandClick = (click: ReturnType<typeof loadHandClick>) =>
  click === 'none' ? removeStored(HAND_KEY) : writeStored(HAND_KEY, click);
