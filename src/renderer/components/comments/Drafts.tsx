import { ownLook } from '../../../core/comments/shownComments';
import { commentDrafts } from '../../state/comments/commentDrafts';
import { useSlice } from '../../window/hooks';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { CommentShapes } from './CommentShapes';

/** What a gesture is making, over the comments of its page. It alone is drawn again while the pointer moves. */
export function Drafts({ frame }: { frame: PageFrame }) {
  const { page } = frame;
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === page.id ? draft.comments : null));
  if (!drafts?.length) return null;
  return <CommentShapes comments={drafts.map(comment => ({ comment, look: ownLook(comment, page) }))} frame={frame} />;
}
