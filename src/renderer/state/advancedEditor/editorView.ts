import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../core/geometry/pageSize';
import type { VisibleArea } from '../../../core/viewer/viewFrame';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { documentState, sourceLookup } from '../document/document';
import { isSeen } from '../viewer/showRect';
import type { ViewerHandle } from '../viewer/viewer';
import { anchorPage, laidOutPages } from './editorUi';

/** The view of the advanced editor. */
export const editorView = defineSlice({ handle: null as ViewerHandle | null, area: null as VisibleArea | null });

/** Who sees less of something looks at something else. */
const LEAST_SEEN = 1 / 3;

/** Whether one sees much of a page, or of a part of it in page space: of its height, or of what has room in the view. */
export function isLookedAt(app: AppWindow, pageId: string, rect?: Rect): boolean {
  const { area } = app.get(editorView);
  const shown = app.get(laidOutPages);
  const seen = area && [area, ...area.others].find(({ index }) => shown[index]?.id === pageId);
  const page = seen && shown[seen.index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!seen || !size) return false;
  const [, from, , to] = seen.area;
  if (!rect) return seen === area || to - from >= LEAST_SEEN;
  const { height } = displaySize(size, page.rotation);
  const [, top, , bottom] = transformRect(displayTransform(size, page.rotation, 1 / height), rect);
  return Math.min(bottom, to) - Math.max(top, from) >= LEAST_SEEN * Math.min(bottom - top, to - from);
}

/** Where something new comes: the page on which one is at work, as long as one looks at it, else the one in view. */
export function pageInView(app: AppWindow) {
  const anchor = app.get(anchorPage);
  const { area } = app.get(editorView);
  if (!area || !anchor || isLookedAt(app, anchor.id)) return anchor;
  const seen = app.get(laidOutPages)[area.index]?.id;
  return app.get(documentState).pages.find(({ id }) => id === seen) ?? anchor;
}

/** Goes to the top of a page, or to a part of it in page space, unless one sees it. Answers whether the page is there. */
export function showInEditor(app: AppWindow, pageId: string, rect?: Rect): boolean {
  const { handle, area } = app.get(editorView);
  const pages = app.get(laidOutPages);
  const index = pages.findIndex(({ id }) => id === pageId);
  if (!handle || index < 0) return false;
  if (!rect) handle.scrollToPage(index);
  else if (!isSeen(app, area, pages[index], index, rect)) handle.scrollToRect(index, rect);
  return true;
}
