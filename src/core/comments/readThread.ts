import { compact } from '../../shared/compact';
import { entryAt, nameAt, textAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { byCodeUnits } from '../pdf/strings';
import {
  type Annotation,
  type AnnotationHistoryEntry,
  type AnnotationReply,
  newReplyId,
  type ReviewState,
} from './annotation';
import { contentsOf, datesOf } from './entryValues';
import { REVIEW_PDF_NAMES } from './labels';
import { DATA_KEY } from './storedComment';
import type { NumberedAnnotation } from './threads';

/** A history has no more. */
const MOST_HISTORY = 100;

const STATES = new Map(Object.entries(REVIEW_PDF_NAMES).map(([state, name]) => [name, state as ReviewState]));

/** The standard wants a text here, and some programs write a name. */
const wordAt = (dict: PDFDict, key: string) => textAt(dict, key) ?? nameAt(dict, key);

/** The annotation is no text of its own, but sets the state of a comment. */
export const setsState = (dict: PDFDict) => !!wordAt(dict, 'State');

/**
 * The comment with the answers and states that the notes under it tell: other programs add and remove some. Old private
 * copies hold them too, which count as long as there is no note.
 */
export function withThread(comment: Annotation, notes: readonly NumberedAnnotation[], now: string): Annotation {
  if (notes.length === 0) return comment;
  const replies: AnnotationReply[] = [];
  const states: AnnotationHistoryEntry[] = [];
  for (const { dict, index } of notes) {
    const author = textAt(dict, 'T') ?? '';
    const dates = datesOf(dict, now);
    if (!setsState(dict)) {
      const id = (entryAt(dict, DATA_KEY) && textAt(dict, 'NM')) || newReplyId();
      replies.push({ id, author, ...dates, contents: contentsOf(dict), origin: index });
      continue;
    }
    // The other states that there are belong to one reader alone: he has ticked the comment.
    const word = wordAt(dict, 'State') ?? '';
    const isReview = (wordAt(dict, 'StateModel') ?? 'Review') === 'Review' && (STATES.has(word) || word === 'None');
    if (isReview) states.push({ date: dates.modified, author, action: 'state', state: STATES.get(word) ?? null });
  }
  replies.sort((a, b) => byCodeUnits(a.created, b.created));
  const byDate = (a: AnnotationHistoryEntry, b: AnnotationHistoryEntry) => byCodeUnits(a.date, b.date);
  const { state, author, date } = states.sort(byDate).at(-1) ?? {};
  const history = [...(comment.history ?? []).filter(({ action }) => action !== 'state'), ...states].sort(byDate);
  return compact({
    ...comment,
    replies: replies.length > 0 ? replies : undefined,
    review: state && author !== undefined && date ? { state, author, modified: date } : undefined,
    history: comment.history || states.length > 1 ? history.slice(-MOST_HISTORY) : undefined,
  });
}
