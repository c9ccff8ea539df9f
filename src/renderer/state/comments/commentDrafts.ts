import type { Annotation } from '../../../core/comments/annotation';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

const NONE: ReadonlySet<string> = new Set();

/** What a gesture shows of the comments of one page before it changes the document. */
export const commentDrafts = defineSlice({
  pageId: null as string | null,
  /** Over all others: new comments, and comments of the page as they are becoming. */
  comments: [] as readonly Annotation[],
  /** The ids of the page's comments that are not shown as they are. It stays the same set as long as they do. */
  lifted: NONE,
});

export function showDrafts(app: AppWindow, pageId: string, comments: readonly Annotation[], lifted = NONE) {
  const before = app.get(commentDrafts).lifted;
  const isSame = before.size === lifted.size && [...lifted].every(id => before.has(id));
  app.set(commentDrafts, { pageId, comments, lifted: isSame ? before : lifted });
}

export const clearDrafts = (app: AppWindow) => app.set(commentDrafts, { pageId: null, comments: [], lifted: NONE });
