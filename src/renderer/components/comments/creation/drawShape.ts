// The shapes that one drag draws.
import type { Annotation, BoxShape, Line } from '../../../../core/comments/annotation';
import { geometryBounds } from '../../../../core/comments/shape/bounds';
import { lineEndsOf } from '../../../../core/comments/shape/lineEnds';
import { normalizeRect, type Point } from '../../../../core/geometry/geometry';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { toolSettings } from '../../../state/tools';
import { addDrawing } from './addDrawing';
import { type DrawingTool, type StartGesture, shownDistance } from './gesture';
import { newComment, newStroke } from './newComment';

/** A hand trembles in a click. */
const LEAST_DRAG_PX = 3;
/** In points. */
const LEAST_SIDE = 3;
const LEAST_LENGTH = 4;

type Draw = (start: Point, end: Point) => Annotation;

const drawWith =
  (prepare: (sheet: DrawingTool) => Draw): StartGesture =>
  (sheet, start) => {
    const { app, frame } = sheet;
    const draw = prepare(sheet);
    return {
      move: to => showDrafts(app, frame.page.id, [draw(start, to)]),
      end(to) {
        clearDrafts(app);
        const drawn = draw(start, to);
        if (shownDistance(frame, start, to) >= LEAST_DRAG_PX && isLargeEnough(drawn))
          void addDrawing(app, frame, drawn);
      },
    };
  };

function isLargeEnough(drawn: Annotation) {
  const [x1, y1, x2, y2] = geometryBounds(drawn);
  const isLine = drawn.kind === 'line' || drawn.kind === 'arrow';
  return isLine ? Math.hypot(x2 - x1, y2 - y1) > LEAST_LENGTH : Math.min(x2 - x1, y2 - y1) > LEAST_SIDE;
}

export const drawBox = (kind: BoxShape['kind']) =>
  drawWith(({ app }) => {
    const { cloudBorder } = app.get(toolSettings);
    const look = { ...newComment(app, kind), ...newStroke(app), ...(cloudBorder && { cloudy: cloudBorder }) };
    return (start, end) => ({ ...look, kind, rect: normalizeRect(...start, ...end) });
  });

export const drawLine = (kind: Line['kind']) =>
  drawWith(({ app }) => {
    const { lineStart, lineEnd } = app.get(toolSettings);
    const usual = lineEndsOf({ kind });
    const ends = [lineStart ?? usual[0], lineEnd ?? usual[1]] as const;
    const look = { ...newComment(app, kind), ...newStroke(app), ...(String(ends) !== String(usual) && { ends }) };
    return (from, to) => ({ ...look, kind, from, to });
  });

export const drawArea = drawWith(({ app, tool }) => {
  const look = newComment(app, tool);
  return (start, end) => ({ ...look, kind: 'highlight', quads: [normalizeRect(...start, ...end)] });
});
