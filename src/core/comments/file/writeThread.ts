import type { Rect } from '../../geometry/geometry';
import { t } from '../../i18n';
import { asRef, entryAt, type LiteralDict, objectAt, setEntries, setEntry, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFContext, PDFHexString, PDFPage, PDFRef } from '../../pdf/pdflib';
import { hexText, ownText, textString } from '../../pdf/textString';
import type { Annotation } from '../annotation';
import { REVIEW_LABELS, REVIEW_PDF_NAMES } from '../labels';
import { NOTE_SIZE } from '../shape/bounds';
import { areSimultaneous, type SetState, statesOf } from '../thread';
import { changedTextEntries, textEntries } from './commentEntries';
import { DATA_KEY, storedNote } from './storedComment';
import type { NumberedAnnotation } from './threads';

/** What the file has: the notes that answer a comment or set its state, and what was read of them. */
export interface OldThread {
  read: Annotation;
  notes: readonly NumberedAnnotation[];
}

/** Flags of /F: Print, NoZoom and NoRotate; a state is also Hidden. */
const [ANSWER, STATE] = [28, 30];

/**
 * Writes the answers to a comment and its states: each is a note that leads to it (ISO 32000-1, 12.5.6.3). Of those that
 * the file has, only what was changed is written. Gives the new notes, and those that go.
 */
export function writeThread(
  page: PDFPage,
  parent: Pick<NumberedAnnotation, 'ref' | 'dict'>,
  comment: Annotation,
  old?: OldThread,
) {
  const { context } = page.doc;
  const frame = () => rectOf(objectAt(parent.dict, 'Rect'));
  const added = newNotes(comment, parent.ref, frame, old).map(note => {
    const AP = { N: emptyLook(context) };
    return context.register(context.obj({ ...note, P: page.ref, AP }));
  });
  return { added, removed: old ? removedAnswers(parent, comment, old) : new Set<PDFRef>() };
}

/** The notes that the file lacks. `IRT` leads them to the comment, and `frame` tells where that lies. */
export function newNotes(
  comment: Annotation,
  IRT: PDFRef | PDFHexString,
  frame: () => Rect | null,
  old?: OldThread,
): LiteralDict[] {
  const added: LiteralDict[] = [];
  function add(id: string, entries: LiteralDict) {
    const [left = 0, , , top = 0] = frame() ?? [];
    added.push({
      Type: 'Annot',
      Subtype: 'Text',
      IRT,
      Name: 'Comment',
      Rect: [left, top - NOTE_SIZE, left + NOTE_SIZE, top],
      C: comment.color,
      NM: hexText(id),
      [DATA_KEY]: ownText(storedNote(comment.id)),
      ...entries,
    });
  }

  for (const reply of comment.replies ?? []) {
    const note = old?.notes.find(({ index }) => index === reply.origin);
    const read = old?.read.replies?.find(({ origin }) => origin === reply.origin);
    const changed = REPLY_KEYS.filter(key => reply[key] !== read?.[key]);
    if (note && read) setEntries(note.dict, changedTextEntries(reply, changed));
    else add(reply.id, { F: ANSWER, RT: 'R', ...textEntries(reply) });
  }

  const known = old ? statesInFile(old) : [];
  const set = statesOf(comment).filter(state => !known.some(other => isSameState(other, state)));
  const current = `${comment.id}-etat`;
  if (set.length && old) rename(old.notes, current, `${current}-${known.length - 1}`);
  for (const [index, state] of set.entries()) {
    add(index === set.length - 1 ? current : `${current}-${known.length + index}`, stateEntries(state));
  }
  return added;
}

const emptyLooks = new WeakMap<PDFContext, PDFRef>();

/** Without one, many readers draw an icon for each answer, over what the comment shows. */
function emptyLook(context: PDFContext): PDFRef {
  const look =
    emptyLooks.get(context) ??
    context.register(context.stream('', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, NOTE_SIZE, NOTE_SIZE] }));
  emptyLooks.set(context, look);
  return look;
}

const REPLY_KEYS = ['author', 'created', 'modified', 'contents'] as const;

const isSameState = (a: SetState, b: SetState) =>
  a.state === b.state && a.author === b.author && areSimultaneous(a.date, b.date);

/** Comments of long ago hold their states in their private copies alone. */
const statesInFile = ({ read, notes }: OldThread) =>
  notes.some(({ dict }) => entryAt(dict, 'State')) ? statesOf(read) : [];

/** The state that was the current one makes room for another. */
function rename(notes: readonly NumberedAnnotation[], from: string, to: string) {
  const note = notes.find(({ dict }) => textAt(dict, 'NM') === from);
  if (note) setEntry(note.dict, 'NM', hexText(to));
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
function removedAnswers(
  parent: Pick<NumberedAnnotation, 'ref' | 'dict'>,
  comment: Annotation,
  { read, notes }: OldThread,
) {
  const standing = new Set(comment.replies?.map(({ origin }) => origin));
  const deleted = new Set(read.replies?.map(({ origin }) => origin).filter(origin => !standing.has(origin)));
  const removed = new Set(notes.flatMap(({ index, ref }) => (deleted.has(index) ? ref : [])));
  for (let count = -1; count < removed.size; ) {
    count = removed.size;
    for (const { index, ref, dict } of notes) {
      const answered = asRef(entryAt(dict, 'IRT'));
      if (!answered || !removed.has(answered)) continue;
      if (standing.has(index)) setEntry(dict, 'IRT', parent.ref);
      else removed.add(ref);
    }
  }
  return removed;
}
