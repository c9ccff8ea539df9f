import { french } from '../i18n';
import { type Annotation, newReplyId } from './annotation';

/** The comment with one more answer. What a file says of an unknown author is French, whoever reads it. */
export function answered(comment: Annotation, author: string, contents: string): Annotation {
  const created = new Date().toISOString();
  const answer = { id: newReplyId(), author: author || french('Anonyme'), created, modified: created, contents };
  return { ...comment, replies: [...(comment.replies ?? []), answer] };
}
