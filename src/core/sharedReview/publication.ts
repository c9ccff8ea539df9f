// What a participant has said in a document, as his file in the common folder has it.

import { isRecord, parseJson } from '../../shared/json';
import type { Annotation, AnnotationReply } from '../comments/annotation';
import { checkedComment } from '../comments/checkComment';
import { type SetState, statesOf } from '../comments/thread';
import type { BinaryId } from '../document/binaries';
import { type Fields, listOf, shownText, date as soundDate, text } from '../document/soundValues';

export interface SharedComment {
  /** From 0; it counts where no page has the name. */
  page: number;
  /** See `createPageNamer`. */
  name?: string | undefined;
  /** Nothing but the file of its page can show the comment: it means nothing to who lacks that. */
  isShownByFile?: true | undefined;
  annotation: Annotation;
}

/** Under a comment of somebody else. */
export interface SaidUnder {
  id: string;
  replies: readonly AnnotationReply[];
  states: readonly SetState[];
}

/** Dates by `wordKey`. */
export type Dates = Readonly<Record<string, string>>;

export interface ReviewPublication {
  author: string;
  updated: string;
  /** The comments of the author, with all that was said of them. Pictures and files go by the digest of their bytes. */
  comments: readonly SharedComment[];
  said: readonly SaidUnder[];
  /** What he has taken back, so that no older copy of the document brings it to the others again. */
  gone: Dates;
  /** What came back after that. */
  back: Dates;
  /** Comments of anyone that were under a redaction: they never enter a document that lacks them. */
  covered: readonly string[];
}

/** What has an id goes by that. A file keeps the date of a state to the second. */
export const stateKey = (commentId: string, { author, date }: SetState) =>
  `${commentId}|${author}|${date.slice(0, 19)}`;

const DIGEST = /^[0-9a-f]{64}$/;
export const isDigest = (text: unknown): text is string => typeof text === 'string' && DIGEST.test(text);

/** Nothing for a file that is no publication; entries that make no sense are left out. */
export function parsePublication(
  json: string | undefined,
  binaryOf: (digest: string) => BinaryId | undefined = digest => digest,
): ReviewPublication | undefined {
  const value = parseJson(json);
  if (!isRecord(value) || typeof value.author !== 'string' || !Array.isArray(value.comments)) return undefined;
  const read = (held: Fields) => (isDigest(held.binary) ? binaryOf(held.binary) : undefined);
  return {
    author: value.author,
    updated: text(value.updated),
    comments: listOf(value.comments, entry => {
      const { page, name, isShownByFile, annotation } = isRecord(entry) ? entry : {};
      const comment = checkedComment(annotation, read);
      const isPage = typeof page === 'number' && Number.isInteger(page) && page >= 0;
      return comment && isPage
        ? { page, name: shownText(name), isShownByFile: isShownByFile === true || undefined, annotation: comment }
        : undefined;
    }),
    said: listOf(value.said, said),
    gone: dates(value.gone),
    back: dates(value.back),
    covered: listOf(value.covered, shownText),
  };
}

/** Answers are checked as those of a comment are. */
function said(value: unknown): SaidUnder | undefined {
  if (!isRecord(value) || !text(value.id)) return undefined;
  const history = listOf(value.states, state => (isRecord(state) ? { ...state, action: 'state' } : undefined));
  const comment = checkedComment({ kind: 'note', at: [0, 0], id: value.id, replies: value.replies, history });
  return (
    comment && { id: comment.id, replies: comment.replies ?? [], states: comment.history ? allStates(comment) : [] }
  );
}

const allStates = (comment: Annotation) =>
  (comment.history ?? []).map(({ state = null, author, date }) => ({ state, author, date }));

const dates = (value: unknown): Dates =>
  Object.fromEntries(
    Object.entries(isRecord(value) ? value : {}).flatMap(([key, date]) => {
      const read = soundDate(date);
      return read ? [[key, read]] : [];
    }),
  );

/** Empty for none. Keys come from files: one may be called "constructor". */
export const dateIn = (dates: Dates, key: string) => (Object.hasOwn(dates, key) ? (dates[key] as string) : '');

/** All that the files of one participant say; nothing when there are none. Later words count. */
export function joinFiles(files: readonly ReviewPublication[]): ReviewPublication | undefined {
  const [first, ...others] = files;
  return first && others.reduce(joined, first);
}

function joined(a: ReviewPublication, b: ReviewPublication): ReviewPublication {
  const comments = new Map(a.comments.map(entry => [entry.annotation.id, entry]));
  for (const entry of b.comments) {
    const { id, modified } = entry.annotation;
    if (modified >= (comments.get(id)?.annotation.modified ?? '')) comments.set(id, entry);
  }
  const said = new Map(a.said.map(entry => [entry.id, entry]));
  for (const entry of b.said) {
    const { replies = [], states = [] } = said.get(entry.id) ?? {};
    const ids = new Set(entry.replies.map(({ id }) => id));
    const keys = new Set(entry.states.map(state => stateKey(entry.id, state)));
    said.set(entry.id, {
      id: entry.id,
      replies: [...replies.filter(({ id }) => !ids.has(id)), ...entry.replies],
      states: [...states.filter(state => !keys.has(stateKey(entry.id, state))), ...entry.states],
    });
  }
  return {
    ...b,
    comments: [...comments.values()],
    said: [...said.values()],
    gone: laterDates(a.gone, b.gone),
    back: laterDates(a.back, b.back),
    covered: [...new Set([...a.covered, ...b.covered])],
  };
}

const laterDates = (a: Dates, b: Dates): Dates => ({
  ...a,
  ...Object.fromEntries(Object.entries(b).filter(([key, date]) => date > dateIn(a, key))),
});

/** An answer without a name is signed so. */
const ANONYMOUS = 'Anonyme';
export const isBy = (author: string, participant: string) =>
  author === participant || (!participant && author === ANONYMOUS);

/** The participants that a name may stand for. */
export const participantsBehind = (author: string) => (author === ANONYMOUS ? [author, ''] : [author]);

/** Whether the participant has said it, or something of it. */
export const hasPartIn = ({ author, replies, history, review }: Annotation, participant: string) =>
  isBy(author, participant) ||
  (!!review && isBy(review.author, participant)) ||
  !!replies?.some(reply => isBy(reply.author, participant)) ||
  !!history?.some(entry => isBy(entry.author, participant));

export interface Word {
  key: string;
  /** The name of a comment's page, or the id of the comment that it answers. */
  on: string;
}

/** All that a participant has said on a page. */
export function wordsOn(name: string, comments: readonly Annotation[], participant: string): Word[] {
  const his = comments.filter(comment => hasPartIn(comment, participant));
  return his.flatMap(comment => [
    ...(isBy(comment.author, participant) ? [{ key: comment.id, on: name }] : []),
    ...[...(comment.replies ?? []).filter(({ author }) => isBy(author, participant)).map(({ id }) => id)]
      .concat(
        statesOf(comment)
          .filter(({ author }) => isBy(author, participant))
          .map(state => stateKey(comment.id, state)),
      )
      .map(key => ({ key, on: comment.id })),
  ]);
}
