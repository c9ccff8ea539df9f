// What the editor's comments carry in a file beside the entries of the standard, for its own reading only.
import type { Annotation } from '../annotation';

/** Of an annotation: the text of `storedComment`, or of `storedNote`. */
export const DATA_KEY = 'OPdfData';

/** Of a stamp with a picture: the image that its appearance draws. The bytes of a note's file are in its /FS. */
export const IMAGE_KEY = 'OPdfImage';

/**
 * The private copy of a comment. Answers and states are notes of their own, pictures and files streams, which its
 * annotation leads to: nothing is stored twice, and what other programs do to them counts.
 *
 * `isGuest` says that the annotation still has the look and the frame that another program gave it.
 */
export function storedComment(comment: Annotation, isGuest = false): string {
  const stored: Record<string, unknown> = { ...comment, origin: undefined, replies: undefined, review: undefined };
  for (const key of ['image', 'attachment']) {
    if (stored[key]) stored[key] = { ...(stored[key] as object), binary: undefined };
  }
  if (isGuest) stored.guest = true;
  return JSON.stringify(stored);
}

/** Of a note that answers a comment or sets its state. */
export const storedNote = (commentId: string) => JSON.stringify({ reply: commentId });
