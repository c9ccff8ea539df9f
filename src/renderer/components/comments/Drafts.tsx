import { commentDrafts } from '../../state/commentDrafts';
import { useSlice } from '../../window/hooks';
import { CommentShapes } from './CommentShapes';
import type { PageFrame } from './pageFrame';

/** What a gesture is making, over the comments of its page. It alone is drawn again while the pointer moves. */
export function Drafts({ frame }: { frame: PageFrame }) {
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === frame.page.id ? draft.comments : null));
  return drafts && drafts.length > 0 && <CommentShapes comments={drafts} frame={frame} />;
}
