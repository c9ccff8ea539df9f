// Comments that come to another place of the document.
import { compact } from '../../shared/compact';
import { centerOf, isInRect, type Point, type Rect } from '../geometry/geometry';
import { movesOnto, moveWithin, placeAtSameEdges, type TurnedPage } from '../placed/placeOnSheet';
import { type Annotation, newAnnotationId, newReplyId, type Stamp } from './annotation';
import { annotationBounds } from './shape/bounds';
import { translateAnnotation } from './shape/changeShape';

/** Moves it to the right and upwards in page space, but not off the visible part of its page. */
export const moveOnPage = <Comment extends Annotation>(comment: Comment, move: Point, view: Rect): Comment =>
  translateAnnotation(comment, ...moveWithin(move, [annotationBounds(comment)], view));

/** Whether more of it lies beside the visible part of its page than on it. */
export const liesBeside = (comment: Annotation, view: Rect) => !isInRect(centerOf(annotationBounds(comment)), view);

/** One that lies beside the visible part of its page comes onto it, whole. */
export function bringOntoPage<Comment extends Annotation>(comment: Comment, view: Rect): Comment {
  const [move] = liesBeside(comment, view) ? movesOnto([annotationBounds(comment)], view) : [];
  return move ? translateAnnotation(comment, ...move) : comment;
}

/** A new comment that looks the same. What was said of its model, ticked or judged was not said of it. */
export function copyComment<Comment extends Annotation>(comment: Comment): Comment {
  const now = new Date().toISOString();
  const copy: Comment = { ...comment, id: newAnnotationId(), created: now, modified: now };
  for (const key of ['origin', 'replies', 'review', 'history', 'marked', 'migrated', 'proposal'] as const)
    delete copy[key];
  return copy;
}

/** What it was in a file stays with its page there. */
export const withoutOrigin = ({ origin: _, ...comment }: Annotation): Annotation =>
  compact({ ...comment, replies: comment.replies?.map(({ origin: _, ...reply }) => reply) });

/** From another document, which may give it again. */
export const adoptComment = (comment: Annotation): Annotation =>
  compact({
    ...comment,
    id: newAnnotationId(),
    replies: comment.replies?.map(reply => ({ ...reply, id: newReplyId() })),
  });

/** For another page. */
export const copyStamp = (stamp: Stamp, from: TurnedPage, to: TurnedPage): Stamp => ({
  ...copyComment(stamp),
  ...placeAtSameEdges(stamp, from, to),
});
