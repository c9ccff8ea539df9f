import { normalizeRect, type Point, transformRect } from '../../../../core/geometry/geometry';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { addComment } from '../../../state/comments/comments';
import { knownStamps } from '../../../state/stamps/stampLibrary';
import { toolSettings, toolUsed } from '../../../state/tools';
import type { StartGesture } from './gesture';
import { newStamp } from './newStamp';
import { draggedBox } from './placeText';

/** In its own size around a click, or in the frame that is drawn for it. */
export const placeStamp: StartGesture = (sheet, start) => {
  const { app, frame } = sheet;
  const { page, rotation, toPage, width, height } = frame;
  const view = transformRect(toPage, [0, 0, width, height]);
  const stamp = newStamp(app, app.get(toolSettings).stampId, knownStamps());
  const stampAt = (to: Point) =>
    stamp(to, rotation, view, draggedBox(sheet, start, to) && normalizeRect(...start, ...to));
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
