/*
 * Draws a rectangle around the main selected comment and around those in `multi`, in the pixels of
 * the page layer. Without a main selection on this page it draws nothing.
 */
import { isPlainNote } from '../../../../core/comments/shownComments';
import { commentsUi } from '../../../state/comments/comments';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { screenBox, useSelectedOn } from './shownForm';

/** Around the selected comments. A card has a frame of its own. */
export function SelectionFrames(frame: PageFrame) {
  const selected = useSelectedOn(frame);
  const multi = useSlice(commentsUi, ui => ui.multi);
  const { page, width, height, minor } = frame;
  if (!selected) return null;
  // `multi` names comments beside the main one, and ids from other pages find no match here.
  const others = multi.size ? page.annotations.filter(({ id }) => multi.has(id)) : [];
  return (
    <svg className="comment-frames" width={width} height={height} aria-hidden="true">
      {[selected, ...others].map(comment => {
        // In a `minor` frame plain notes get a rectangle too.
        if (!minor && isPlainNote(comment)) return null;
        const [left, top, right, bottom] = screenBox(frame, comment);
        return <rect key={comment.id} x={left} y={top} width={right - left} height={bottom - top} />;
      })}
    </svg>
  );
}
