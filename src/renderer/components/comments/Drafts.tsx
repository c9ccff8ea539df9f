import { isPlainNote, ownLook } from '../../../core/comments/shownComments';
import { commentDrafts } from '../../state/commentDrafts';
import { useSlice } from '../../window/hooks';
import { AnnotationPicture } from './AnnotationPicture';
import { AnnotationShape } from './AnnotationShape';
import type { PageFrame } from './pageFrame';

/** What a gesture is making, over the comments of its page. It alone is drawn again while the pointer moves. */
export function Drafts({ frame }: { frame: PageFrame }) {
  const { page } = frame;
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === page.id ? draft.comments : null));
  return drafts?.map(comment => {
    // It is a card.
    if (isPlainNote(comment)) return null;
    const look = ownLook(comment, page);
    return look ? (
      <AnnotationPicture key={comment.id} frame={frame} look={look} />
    ) : (
      <AnnotationShape key={comment.id} comment={comment} />
    );
  });
}
