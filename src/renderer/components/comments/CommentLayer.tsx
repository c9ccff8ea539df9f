import './CommentLayer.css';
import type { LayerProps } from '../../layers';
import { commentsUi } from '../../state/comments';
import { useShownComments } from '../../state/shownComments';
import { useSlice } from '../../window/hooks';
import { Drafts } from './Drafts';
import { usePageFrame } from './pageFrame';
import { COMMENT_PARTS } from './parts';
import { ShownColors, useReadingColors } from './readingColors';
import { ShownComment } from './ShownComment';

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
            {drawn.map(shown => (
              <ShownComment key={shown.comment.id} {...shown} frame={frame} />
            ))}
            {!layer.minor && <Drafts frame={frame} />}
          </g>
        </svg>
      </ShownColors>
      {!layer.minor && Object.entries(COMMENT_PARTS).map(([name, Part]) => <Part key={name} {...frame} />)}
    </div>
  );
}
