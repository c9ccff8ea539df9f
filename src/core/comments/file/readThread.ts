import { compact, unlessEmpty } from '../../../shared/compact';
import { entryAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { byCodeUnits } from '../../pdf/strings';
import {
  type Annotation,
  type AnnotationHistoryEntry,
  type AnnotationReply,
  newReplyId,
  type ReviewState,
} from '../annotation';
import { REVIEW_PDF_NAMES } from '../labels';
import { contentsOf, datesOf } from './entryValues';
import { DATA_KEY } from './storedComment';
import type { NumberedAnnotation } from './threads';

/** A history has no more. */
const MOST_HISTORY = 100;

const STATES = new Map(Object.entries(REVIEW_PDF_NAMES).map(([state, name]) => [name, state as ReviewState]));

/** The standard wants a text here, and some programs write a name. */
const wordAt = (dict: PDFDict, key: string) => textAt(dict, key) ?? nameAt(dict, key);

/** The annotation is no text of its own, but sets the state of a comment. */
export const setsState = (dict: PDFDict) => !!wordAt(dict, 'State');

interface Thread {
  replies: AnnotationReply[];
  states: AnnotationHistoryEntry[];
}

/** Both in the order in which they were written. */
function readNotes(notes: readonly NumberedAnnotation[], now: string): Thread {
  const thread: Thread = { replies: [], states: [] };
  for (const { dict, index } of notes) {
    const author = textAt(dict, 'T') ?? '';
    const dates = datesOf(dict, now);
    if (!setsState(dict)) {
      const id = (entryAt(dict, DATA_KEY) && textAt(dict, 'NM')) || newReplyId();
      thread.replies.push({ id, author, ...dates, contents: contentsOf(dict), origin: index });
      continue;
    }
    // The other states that there are belong to one reader alone: he has ticked the comment.
    const word = wordAt(dict, 'State') ?? '';
    const isReview = (wordAt(dict, 'StateModel') ?? 'Review') === 'Review' && (STATES.has(word) || word === 'None');
    const state = STATES.get(word) ?? null;
    if (isReview) thread.states.push({ date: dates.modified, author, action: 'state', state });
  }
  thread.replies.sort((a, b) => byCodeUnits(a.created, b.created));
  thread.states.sort(byDate);
  return thread;
}

const byDate = (a: AnnotationHistoryEntry, b: AnnotationHistoryEntry) => byCodeUnits(a.date, b.date);

/**
 * The comment with the answers and states that the notes under it tell: other programs add and remove some. Old private
 * copies hold them too, which count as long as there is no note.
 */
export function withThread(comment: Annotation, notes: readonly NumberedAnnotation[], now: string): Annotation {
  if (notes.length === 0) return comment;
  const { replies, states } = readNotes(notes, now);
  const last = states.at(-1);
  const changes = comment.history?.filter(({ action }) => action !== 'state') ?? [];
  const hasHistory = comment.history || states.length > 1;
  return compact({
    ...comment,
    replies: unlessEmpty(replies),
    review: last?.state ? { state: last.state, author: last.author, modified: last.date } : undefined,
    history: hasHistory ? [...changes, ...states].sort(byDate).slice(-MOST_HISTORY) : undefined,
  });
}
