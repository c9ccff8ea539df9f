import type { Annotation } from '../../../../core/comments/annotation';
import { eraseInk } from '../../../../core/comments/shape/changeShape';
import { moveAlong, type Point, vectorBetween } from '../../../../core/geometry/geometry';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { replaceComments } from '../../../state/comments/comments';
import { type StartGesture, shownDistance } from './gesture';

const RADIUS_PX = 6;

/** Takes away what it passes. The document changes once, at the end. */
export const eraseInkUnder: StartGesture = ({ app, frame }, start) => {
  const { page, scale } = frame;
  const before = page.annotations.filter(({ kind }) => kind === 'ink');
  /** Each comment as it is by now; null for one that is all gone. */
  const now = new Map<string, Annotation | null>(before.map(comment => [comment.id, comment]));
  const touched = () => before.filter(comment => now.get(comment.id) !== comment);
  const left = () => touched().flatMap(({ id }) => now.get(id) ?? []);
  let at = start;

  function eraseAt(point: Point) {
    for (const [id, comment] of now) if (comment) now.set(id, eraseInk(comment, point, RADIUS_PX / scale) ?? null);
  }
  function eraseTo(to: Point) {
    // A quick pointer is reported here and there only.
    const steps = Math.max(Math.ceil(shownDistance(frame, at, to) / RADIUS_PX), 1);
    const way = vectorBetween(at, to);
    for (let step = 1; step <= steps; step++) eraseAt(moveAlong(at, way, step / steps));
    at = to;
    showDrafts(app, page.id, left(), new Set(touched().map(({ id }) => id)));
  }
  eraseTo(start);
  return {
    move: eraseTo,
    end(to) {
      eraseTo(to);
      clearDrafts(app);
      const gone = touched().filter(({ id }) => !now.get(id));
      replaceComments(
        app,
        page.id,
        left(),
        gone.map(({ id }) => id),
      );
    },
  };
};
