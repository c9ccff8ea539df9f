import './CommentLayer.css';
import { isPlainNote } from '../../../core/comments/shownComments';
import type { LayerProps } from '../../layers';
import { commentsUi } from '../../state/comments';
import { useShownComments } from '../../state/shownComments';
import { useSlice } from '../../window/hooks';
import { AnnotationPicture } from './AnnotationPicture';
import { AnnotationShape } from './AnnotationShape';
import { Drafts } from './Drafts';
import { usePageFrame } from './pageFrame';
import { COMMENT_PARTS } from './parts';
import { ShownColors, useReadingColors } from './readingColors';
import { SelectionFrames } from './selecting/SelectionFrames';

/** The comments that the page's picture does not show, and all that is done with comments on the page. */
export default function CommentLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const hidden = useSlice(commentsUi, ui => ui.hidden);
  const { drawn } = useShownComments(layer.page, !layer.minor);
  const colors = useReadingColors();
  if (!frame || hidden) return null;

  return (
    <div className="comments">
      <ShownColors value={colors}>
        <svg className="comment-shapes" width={frame.width} height={frame.height} aria-hidden="true">
          <g transform={`matrix(${frame.toLayer})`}>
            {drawn.map(({ comment, look }) =>
              !layer.minor && isPlainNote(comment) ? null : look ? (
                <AnnotationPicture key={comment.id} frame={frame} look={look} />
              ) : (
                <AnnotationShape key={comment.id} comment={comment} />
              ),
            )}
            {!layer.minor && <Drafts frame={frame} />}
          </g>
        </svg>
      </ShownColors>
      <SelectionFrames {...frame} />
      {!layer.minor && Object.entries(COMMENT_PARTS).map(([name, Part]) => <Part key={name} {...frame} />)}
    </div>
  );
}
