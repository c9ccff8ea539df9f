// The comments whose text is typed on the page. The text editor makes them once there is one.
import { applyMatrix, type Point } from '../../../../core/geometry/geometry';
import { rectFromVisualBox } from '../../../../core/geometry/viewGeometry';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { openTextEditor } from '../../../state/comments/comments';
import { changeToolSettings, toolSettings } from '../../../state/tools';
import { type DrawingTool, type StartGesture, shownDistance, shownOffset } from './gesture';
import { newComment } from './newComment';

/** In pixels. */
const LEAST_BOX = 8;
const LEAST_LEADER = 6;
/** From the tip of a callout that was only clicked to its text. */
const BESIDE_TIP: Point = [40, -60];

export interface DraggedBox {
  /** The upper left corner as seen, in page space. */
  at: Point;
  /** In points, as seen. */
  size: readonly [width: number, height: number];
}

/** The box that was dragged; nothing for a click. */
export function draggedBox({ frame }: DrawingTool, start: Point, end: Point): DraggedBox | undefined {
  const [dx, dy] = shownOffset(frame, start, end);
  if (Math.min(Math.abs(dx), Math.abs(dy)) <= LEAST_BOX) return undefined;
  const [x, y] = applyMatrix(frame.toLayer, start);
  return {
    at: applyMatrix(frame.toPage, [x + Math.min(dx, 0), y + Math.min(dy, 0)]),
    size: [Math.abs(dx) / frame.scale, Math.abs(dy) / frame.scale],
  };
}

export const placeNote: StartGesture = ({ app, frame }) => ({
  end: at => openTextEditor(app, { pageId: frame.page.id, target: 'comment', at, text: '' }),
});

export const placeFreeText: StartGesture = (sheet, start) => {
  const { app, frame, tool } = sheet;
  const pageId = frame.page.id;
  const look = { ...newComment(app, tool), fill: null, width: 1 / frame.scale };
  return {
    move(to) {
      const box = draggedBox(sheet, start, to);
      const rect = box && rectFromVisualBox(box.at, ...box.size, frame.rotation);
      showDrafts(app, pageId, rect ? [{ ...look, kind: 'rectangle', rect }] : []);
    },
    end(to) {
      clearDrafts(app);
      const { at, size } = draggedBox(sheet, start, to) ?? { at: to };
      if (size) changeToolSettings(app, { textBoxSize: size });
      const box = size ?? app.get(toolSettings).textBoxSize;
      openTextEditor(app, { pageId, target: 'freetext', at, text: '', ...(box && { box }) });
    },
  };
};

/** From what it points at to where its text goes. */
export const placeCallout: StartGesture = ({ app, frame, tool }, tip) => {
  const pageId = frame.page.id;
  const { fill: _, ...look } = newComment(app, tool);
  const { width } = app.get(toolSettings);
  return {
    move: to => showDrafts(app, pageId, [{ ...look, kind: 'arrow', from: to, to: tip, width }]),
    end(to) {
      clearDrafts(app);
      const [x, y] = applyMatrix(frame.toLayer, tip);
      const beside = applyMatrix(frame.toPage, [x + BESIDE_TIP[0], y + BESIDE_TIP[1]]);
      const at = shownDistance(frame, tip, to) > LEAST_LEADER ? to : beside;
      openTextEditor(app, { pageId, target: 'freetext', at, text: '', tip });
    },
  };
};
