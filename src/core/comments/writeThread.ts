import { t } from '../i18n';
import { rectOf } from '../pages/pageBoxes';
import { asRef, entryAt, type LiteralDict, objectAt, setEntries, setEntry, textAt } from '../pdf/objects';
import type { PDFDict, PDFPage, PDFRef } from '../pdf/pdflib';
import { hexText, textString } from '../pdf/textString';
import type { Annotation, ReviewState } from './annotation';
import { NOTE_SIZE } from './bounds';
import { textEntries } from './commentEntries';
import { REVIEW_LABELS, REVIEW_PDF_NAMES } from './labels';
import { DATA_KEY, storedNote } from './storedComment';

export interface PlacedAnnotation {
  ref: PDFRef;
  dict: PDFDict;
}

/** The notes of the file that answer a comment or set its state, by their ranks, and what was read of them. */
export interface OldThread {
  read: Annotation;
  notes: ReadonlyMap<number, PlacedAnnotation>;
}

/** Flags of /F: Print, NoZoom and NoRotate; a state is also Hidden. */
const [ANSWER, STATE] = [28, 30];

/**
 * Writes the answers to a comment and its states: each is a note that leads to it (ISO 32000-1, 12.5.6.3). Of those that
 * the file has, only what was changed is written. Gives the new notes, and those that go.
 */
export function writeThread(page: PDFPage, parent: PlacedAnnotation, comment: Annotation, old?: OldThread) {
  const { context } = page.doc;
  const [left = 0, , , top = 0] = rectOf(objectAt(parent.dict, 'Rect')) ?? [];
  const added: PDFRef[] = [];
  function add(id: string, entries: LiteralDict) {
    const note = context.obj({ Type: 'Annot', Subtype: 'Text', P: page.ref, IRT: parent.ref, Name: 'Comment' });
    setEntries(note, {
      Rect: [left, top - NOTE_SIZE, left + NOTE_SIZE, top],
      C: comment.color,
      NM: hexText(id),
      [DATA_KEY]: hexText(storedNote(comment.id)),
      ...entries,
    });
    added.push(context.register(note));
  }

  for (const reply of comment.replies ?? []) {
    const note = old?.notes.get(reply.origin ?? -1);
    const read = old?.read.replies?.find(({ origin }) => origin === reply.origin);
    if (!note || !read) add(reply.id, { F: ANSWER, RT: 'R', ...textEntries(reply) });
    else
      setEntries(
        note.dict,
        textEntries(
          reply,
          REPLY_KEYS.filter(key => reply[key] !== read[key]),
        ),
      );
  }

  const known = old ? statesInFile(old) : [];
  const states = statesOf(comment);
  for (const [index, state] of states.entries()) {
    if (known.some(other => isSameState(other, state))) continue;
    const isCurrent = index === states.length - 1;
    if (isCurrent && old) renameCurrent(comment, old, index - 1);
    add(isCurrent ? currentId(comment) : `${currentId(comment)}-${index}`, stateEntries(state));
  }
  return { added, removed: old ? removedAnswers(parent, comment, old) : new Set<PDFRef>() };
}

const REPLY_KEYS = ['author', 'created', 'modified', 'contents'] as const;

interface SetState {
  /** Null when it was removed. */
  state: ReviewState | null;
  author: string;
  date: string;
}

/** All that it ever had, the current one last. */
function statesOf({ history = [], review }: Annotation): SetState[] {
  const set = history.flatMap(({ action, state = null, author, date }) =>
    action === 'state' ? [{ state, author, date }] : [],
  );
  const last = set.at(-1);
  if (review) return [...set.slice(0, -1), { ...review, date: review.modified }];
  return last ? [...set.slice(0, -1), { ...last, state: null }] : [];
}

/** A PDF has no fractions of a second. */
const isSameState = (a: SetState, b: SetState) =>
  a.state === b.state && a.author === b.author && Math.abs(Date.parse(a.date) - Date.parse(b.date)) < 1000;

/** Comments of long ago hold their states in their private copies alone. */
const statesInFile = ({ read, notes }: OldThread) =>
  [...notes.values()].some(({ dict }) => entryAt(dict, 'State')) ? statesOf(read) : [];

const currentId = (comment: Annotation) => `${comment.id}-etat`;

/** The note of the state that was the current one until now. */
function renameCurrent(comment: Annotation, { notes }: OldThread, index: number) {
  const id = currentId(comment);
  for (const { dict } of notes.values()) {
    if (textAt(dict, 'NM') === id) setEntry(dict, 'NM', hexText(`${id}-${index}`));
  }
}

const stateEntries = ({ state, author, date }: SetState): LiteralDict => ({
  F: STATE,
  StateModel: textString('Review'),
  State: textString(state ? REVIEW_PDF_NAMES[state] : 'None'),
  ...textEntries({
    author,
    created: date,
    modified: date,
    contents: state
      ? t('{author} a défini l’état : {label}', { author, label: t(REVIEW_LABELS[state]) })
      : t('{author} a retiré l’état', { author }),
  }),
});

/** A deleted answer, with what others have attached to it. Answers that still stand now answer the comment itself. */
function removedAnswers(parent: PlacedAnnotation, comment: Annotation, { read, notes }: OldThread) {
  const standing = new Set(comment.replies?.map(({ origin }) => origin));
  const deleted = read.replies?.filter(({ origin }) => !standing.has(origin)) ?? [];
  const removed = new Set(deleted.flatMap(({ origin = -1 }) => notes.get(origin)?.ref ?? []));
  for (let count = -1; count < removed.size; ) {
    count = removed.size;
    for (const [rank, { ref, dict }] of notes) {
      const answered = asRef(entryAt(dict, 'IRT'));
      if (!answered || !removed.has(answered)) continue;
      if (standing.has(rank)) setEntry(dict, 'IRT', parent.ref);
      else removed.add(ref);
    }
  }
  return removed;
}
