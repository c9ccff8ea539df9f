import { commentDrafts } from '../../state/commentDrafts';
import { useSlice } from '../../window/hooks';
import { AnnotationShape } from './AnnotationShape';

/** What a gesture is making, over the comments of its page. It alone is drawn again while the pointer moves. */
export function Drafts({ pageId }: { pageId: string }) {
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === pageId ? draft.comments : null));
  return drafts?.map(comment => <AnnotationShape key={comment.id} comment={comment} />);
}
