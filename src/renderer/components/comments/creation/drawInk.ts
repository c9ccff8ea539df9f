import type { Ink } from '../../../../core/comments/annotation';
import type { Point } from '../../../../core/geometry/geometry';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { addDrawing } from './addDrawing';
import { type StartGesture, shownDistance } from './gesture';
import { newComment, newStroke } from './newComment';

const LEAST_STEP_PX = 2;

export const drawInk: StartGesture = (sheet, start) => {
  const { app, frame, tool } = sheet;
  const look = { ...newComment(app, tool), ...newStroke(app) };
  let stroke: readonly Point[] = [start];
  const drawn = (): Ink => ({ ...look, kind: 'ink', strokes: [stroke] });
  function goTo(to: Point) {
    if (shownDistance(frame, stroke.at(-1) as Point, to) >= LEAST_STEP_PX) stroke = [...stroke, to];
  }
  showDrafts(app, frame.page.id, [drawn()]);
  return {
    move(to) {
      goTo(to);
      showDrafts(app, frame.page.id, [drawn()]);
    },
    end(to) {
      goTo(to);
      clearDrafts(app);
      void addDrawing(app, frame, drawn());
    },
  };
};
