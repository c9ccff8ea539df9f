import type { Rect } from '../../../core/geometry/geometry';
import type { VisibleArea } from '../../../core/viewer/viewFrame';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { isSeen } from '../viewer/showRect';
import type { ViewerHandle } from '../viewer/viewer';
import { laidOutPages } from './editorUi';

/** The view of the advanced editor. */
export const editorView = defineSlice({ handle: null as ViewerHandle | null, area: null as VisibleArea | null });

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
