import './CommentLayer.css';
import type { LayerProps } from '../../layers';
import { commentsUi } from '../../state/comments';
import { useSlice } from '../../window/hooks';
import { AnnotationShape } from './AnnotationShape';
import { usePageFrame } from './pageFrame';
import { COMMENT_PARTS } from './parts';

/** The comments that the page's picture does not show, and all that is done with comments on the page. */
export function CommentLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const hidden = useSlice(commentsUi, ui => ui.hidden);
  if (!frame || hidden) return null;

  const drawn = frame.page.annotations.filter(({ origin }) => origin === undefined);
  return (
    <div className="comments">
      <svg className="comment-shapes" width={frame.width} height={frame.height} aria-hidden="true">
        <g transform={`matrix(${frame.toLayer})`}>
          {drawn.map(comment => (
            <AnnotationShape key={comment.id} comment={comment} />
          ))}
        </g>
      </svg>
      {!layer.minor && Object.entries(COMMENT_PARTS).map(([name, Part]) => <Part key={name} {...frame} />)}
    </div>
  );
}
