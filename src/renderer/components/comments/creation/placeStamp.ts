import { findStamp, stampAnnotation } from '../../../../core/comments/stamps';
import { normalizeRect, type Point } from '../../../../core/document/geometry';
import { clearDrafts, showDrafts } from '../../../state/commentDrafts';
import { addComment } from '../../../state/comments';
import { loadIdentity } from '../../../state/identity';
import { toolSettings, toolUsed } from '../../../state/tools';
import type { StartGesture } from './gesture';
import { newComment } from './newComment';
import { draggedBox } from './placeText';

/** In its own size around a click, or in the frame that is drawn for it. */
export const placeStamp: StartGesture = (sheet, start) => {
  const { app, frame, tool } = sheet;
  const { page, rotation } = frame;
  const [stamp, look, identity] = [findStamp(app.get(toolSettings).stampId), newComment(app, tool), loadIdentity()];
  function stampAt(to: Point) {
    const drawn = draggedBox(sheet, start, to) && normalizeRect(...start, ...to);
    return stampAnnotation(stamp, look, identity, to, rotation, drawn);
  }
  showDrafts(app, page.id, [stampAt(start)]);
  return {
    move: to => showDrafts(app, page.id, [stampAt(to)]),
    end(to) {
      clearDrafts(app);
      addComment(app, page.id, stampAt(to));
      toolUsed(app);
    },
  };
};
