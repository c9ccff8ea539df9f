/*
 * Stacks what belongs to comments over one page: the drawn comments, the drafts over them, then
 * the selection frames and the registered parts. From useShownComments, the marks go to
 * useMarkedPicture and the drawn ones to CommentShapes, both with the same reading colours. A
 * minor layer gets neither drafts nor parts.
 */
import './CommentLayer.css';
import type { LayerProps } from '../../layers';
import { commentsUi } from '../../state/comments/comments';
import { useShownComments } from '../../state/comments/shownComments';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { ShownColors, useReadingColors } from '../kit/pageLayers/readingColors';
import { CommentShapes } from './CommentShapes';
import { Drafts } from './Drafts';
import { COMMENT_PARTS } from './parts';
import { SelectionFrames } from './selecting/SelectionFrames';
import { useMarkedPicture } from './useMarkedPicture';

/** The comments that the page's picture does not show, and all that is done with comments on the page. */
export default function CommentLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const { marks, drawn } = useShownComments(layer.page, !layer.minor);
  const colors = useReadingColors();
  useMarkedPicture(layer, marks, colors);
  const hidden = useSlice(commentsUi, ui => ui.hidden);
  // Stands after all hooks, as React needs the same ones in each render. While comments are
  // hidden, useMarkedPicture is therefore still called.
  if (!frame || hidden) return null;

  return (
    <div className="comments">
      <ShownColors value={colors}>
        <CommentShapes comments={drawn} frame={frame} />
        {!layer.minor && <Drafts frame={frame} />}
      </ShownColors>
      <SelectionFrames {...frame} />
      {!layer.minor && Object.entries(COMMENT_PARTS).map(([name, Part]) => <Part key={name} {...frame} />)}
    </div>
  );
}
