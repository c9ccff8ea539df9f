// What is said of a comment. Files keep each answer and each state as a note of its own.
import { compact, unlessEmpty } from '../../shared/compact';
import { byCodeUnits } from '../pdf/strings';
import type { Annotation, AnnotationHistoryEntry, AnnotationReply, ReviewState } from './annotation';
import { REVIEW_PDF_NAMES } from './labels';

/** A history has no more. */
const MOST_HISTORY = 100;

export interface SetState {
  /** Null when it was removed. */
  state: ReviewState | null;
  author: string;
  date: string;
}

/** All that it ever had, the current one last. */
export function statesOf({ history = [], review }: Annotation): SetState[] {
  const set = history.flatMap(({ action, state = null, author, date }) =>
    action === 'state' ? [{ state, author, date }] : [],
  );
  const last = set.at(-1);
  if (review) return [...set.slice(0, -1), { ...review, date: review.modified }];
  return last ? [...set.slice(0, -1), { ...last, state: null }] : [];
}

const STATES = new Map(Object.entries(REVIEW_PDF_NAMES).map(([state, name]) => [name, state as ReviewState]));

/**
 * What a note says of the state, null for none any more. The other states that there are belong to one reader alone: he
 * has ticked the comment.
 */
export function stateNamed(word: string, model = 'Review'): ReviewState | null | undefined {
  const isReview = model === 'Review' && (STATES.has(word) || word === 'None');
  return isReview ? (STATES.get(word) ?? null) : undefined;
}

/** A PDF has no fractions of a second. */
export const areSimultaneous = (a: string, b: string) => Math.abs(Date.parse(a) - Date.parse(b)) < 1000;

export interface Thread {
  replies: AnnotationReply[];
  states: SetState[];
}

/** The comment with what its notes say, given in the order of their file. */
export function withNotes(comment: Annotation, thread: Thread): Annotation {
  const replies = thread.replies.toSorted((a, b) => byCodeUnits(a.created, b.created));
  const states = thread.states
    .toSorted(byDate)
    .map(({ date, author, state }): AnnotationHistoryEntry => ({ date, author, action: 'state', state }));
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

const byDate = (a: { date: string }, b: { date: string }) => byCodeUnits(a.date, b.date);
