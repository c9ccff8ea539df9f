// Where comments lie, in page space.
import { boundsOf, inflate, type Point, type Rect, rectCorners, unionOf } from '../../geometry/geometry';
import type { Annotation } from '../annotation';
import { calloutAttach } from './callout';
import { cloudChord } from './clouds';
import { lineEndsOf } from './lineEnds';

/** The icon of a note, in points. */
export const NOTE_SIZE = 20;

/** All that a comment draws: its selection, its hits and its /Rect in the file. */
export function annotationBounds(comment: Annotation): Rect {
  const shape = geometryBounds(comment);
  switch (comment.kind) {
    case 'line':
    case 'arrow': {
      const { width } = comment;
      const hasEnds = lineEndsOf(comment).some(end => end !== 'none');
      return inflate(shape, 2 * width + (hasEnds ? 10 + 3 * width : 0));
    }
    case 'ink':
    case 'polygon':
    case 'polyline':
      return inflate(shape, comment.width);
    case 'cloud':
      return inflate(shape, cloudChord(comment.width) * (comment.intensity ?? 1) + comment.width);
    case 'callout': {
      const { width, rect, tip } = comment;
      return inflate(shape, width + (calloutAttach(rect, tip) ? 6 + 3 * width : 0));
    }
    default:
      return shape;
  }
}

/** Of the shape alone, without the width of its line: what the handles change. */
export function geometryBounds(comment: Annotation): Rect {
  switch (comment.kind) {
    case 'highlight':
    case 'underline':
    case 'strikeout':
      return comment.quads.reduce(unionOf);
    case 'note': {
      const [x, y] = comment.at;
      return [x, y - NOTE_SIZE, x + NOTE_SIZE, y];
    }
    case 'caret': {
      const { at, size } = comment;
      return [at[0] - 0.4 * size, at[1] - 0.35 * size, at[0] + 0.4 * size, at[1] + 0.25 * size];
    }
    case 'line':
    case 'arrow':
      return boundsOf([comment.from, comment.to]);
    case 'ink':
      return boundsOf(comment.strokes.flat());
    case 'polygon':
    case 'cloud':
    case 'polyline':
      return boundsOf(comment.points);
    case 'callout':
      return boundsOf([...rectCorners(comment.rect), comment.tip]);
    default:
      return comment.rect;
  }
}

/** The points that can be moved one by one. */
export function vertices(comment: Annotation): readonly Point[] {
  if ('points' in comment) return comment.points;
  if (comment.kind === 'line' || comment.kind === 'arrow') return [comment.from, comment.to];
  return comment.kind === 'callout' ? [comment.tip] : [];
}
