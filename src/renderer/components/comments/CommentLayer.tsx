import './CommentLayer.css';
import type { LayerProps } from '../../layers';
import { commentDrafts } from '../../state/commentDrafts';
import { commentsUi } from '../../state/comments';
import { useSlice } from '../../window/hooks';
import { AnnotationShape } from './AnnotationShape';
import { Drafts } from './Drafts';
import { usePageFrame } from './pageFrame';
import { COMMENT_PARTS } from './parts';
import { ShownColors, useReadingColors } from './readingColors';

/** The comments that the page's picture does not show, and all that is done with comments on the page. */
export default function CommentLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const hidden = useSlice(commentsUi, ui => ui.hidden);
  const lifted = useSlice(commentDrafts, drafts => (drafts.pageId === layer.page.id ? drafts.lifted : null));
  const colors = useReadingColors();
  if (!frame || hidden) return null;

  const drawn = frame.page.annotations.filter(({ id, origin }) => origin === undefined && !lifted?.has(id));
  return (
    <div className="comments">
      <ShownColors value={colors}>
        <svg className="comment-shapes" width={frame.width} height={frame.height} aria-hidden="true">
          <g transform={`matrix(${frame.toLayer})`}>
            {drawn.map(comment => (
              <AnnotationShape key={comment.id} comment={comment} />
            ))}
            <Drafts pageId={frame.page.id} />
          </g>
        </svg>
      </ShownColors>
      {!layer.minor && Object.entries(COMMENT_PARTS).map(([name, Part]) => <Part key={name} {...frame} />)}
    </div>
  );
}
