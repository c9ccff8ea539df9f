import type { Annotation } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { inflate, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { commentDrafts } from '../../../state/comments/commentDrafts';
import { commentsUi } from '../../../state/comments/comments';
import { selection } from '../../../state/selection';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** Around all that a comment draws, in pixels of the frame. */
export const screenBox = ({ toLayer }: PageFrame, comment: Annotation): Rect =>
  transformRect(toLayer, inflate(annotationBounds(comment), 2));

/** The selected comment of a page as a gesture is changing it. Nothing while its text is being written. */
export function useSelectedOn({ page, minor }: PageFrame): Annotation | undefined {
  const id = useSlice(selection, ({ comment }) => (comment?.pageId === page.id ? comment.annotationId : undefined));
  const edited = useSlice(commentsUi, ({ editor }) => editor?.existing);
  const draft = useSlice(commentDrafts, drafts =>
    !minor && drafts.pageId === page.id ? drafts.comments.find(comment => comment.id === id) : undefined,
  );
  if (!id || id === edited) return undefined;
  return draft ?? page.annotations.find(comment => comment.id === id);
}
