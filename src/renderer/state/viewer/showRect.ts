/*
 * Brings a rectangle of a page into view, but scrolls only when the check doesn't find it wholly
 * visible. That check compares the rectangle and the visible area in pixels of the page as
 * displayed at scale 1, so the zoom doesn't matter.
 */
import type { PageRef } from '../../../core/document/pageRef';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../core/geometry/pageSize';
import type { VisibleArea } from '../../../core/viewer/viewFrame';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { sourceLookup } from '../document/document';
import { displayPages, viewArea, viewer } from './viewer';

/** All of it, in a view that shows this area. */
export function isSeen(app: AppWindow, area: VisibleArea | null, page: PageRef | undefined, index: number, rect: Rect) {
  const seen = area && [area, ...area.others].find(seen => seen.index === index)?.area;
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!seen || !size) return false;
  const { width, height } = displaySize(size, page.rotation);
  const [left, top, right, bottom] = transformRect(displayTransform(size, page.rotation, 1), rect);
  // The seen edges are fractions of the displayed page: on a width of 600, a right edge of 0.5
  // admits rectangles up to 300.
  return left >= seen[0] * width && top >= seen[1] * height && right <= seen[2] * width && bottom <= seen[3] * height;
}

/** Goes to a part of a page, unless one sees it. */
export function showRect(app: AppWindow, index: number, rect: Rect) {
  const page = app.get(displayPages)[index];
  if (!isSeen(app, app.get(viewArea).area, page, index, rect)) viewer(app)?.scrollToRect(index, rect);
}
