import { type Rect, transformRect } from '../../../core/document/geometry';
import { displaySize, displayTransform } from '../../../core/document/pageSize';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { sourceLookup } from '../document/document';
import { displayPages, viewArea, viewer } from './viewer';

/** All of it, in the main view. */
function isSeen(app: AppWindow, index: number, rect: Rect) {
  const { area } = app.get(viewArea);
  const seen = area && [area, ...area.others].find(seen => seen.index === index)?.area;
  const page = app.get(displayPages)[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!seen || !size) return false;
  const { width, height } = displaySize(size, page.rotation);
  const [left, top, right, bottom] = transformRect(displayTransform(size, page.rotation, 1), rect);
  return left >= seen[0] * width && top >= seen[1] * height && right <= seen[2] * width && bottom <= seen[3] * height;
}

/** Goes to a part of a page, unless one sees it. */
export function showRect(app: AppWindow, index: number, rect: Rect) {
  if (!isSeen(app, index, rect)) viewer(app)?.scrollToRect(index, rect);
}
