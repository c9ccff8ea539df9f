import { compact, unlessEmpty } from '../../../shared/compact';
import { isRecord, parseJson } from '../../../shared/json';
import type { Binaries } from '../../document/binaries';
import type { Fields } from '../../document/soundValues';
import { annotations } from '../../pdf/annotations';
import { asRef, entryAt, itemsAt, numberAt, objectId, textAt } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFRef } from '../../pdf/pdflib';
import { atOnce, type Steps } from '../../pdf/steps';
import type { Annotation } from '../annotation';
import type { TakenComment } from '../takenComment';
import { hasLook } from './hasLook';
import { readComment } from './readComment';
import { isDrawnStamp } from './readShape';
import { setsState, withThread } from './readThread';
import { DATA_KEY } from './storedComment';
import { isGrouped, type NumberedAnnotation, threadsOf } from './threads';

/** Bits of /F for what no reader shows: Hidden, NoView. */
const HIDDEN = 2 | 32;
export const isHidden = (dict: PDFDict) => ((numberAt(dict, 'F') ?? 0) & HIDDEN) !== 0;
const isSeen = (dict: PDFDict) => !isHidden(dict) && hasLook(dict);

export interface PageComments {
  comments: Annotation[];
  taken: TakenComment[];
}

/**
 * The comments of a page, the editor's and those of other programs alike, in the order in which they are drawn. What has
 * no comment stays in the file as it is: other kinds, hidden ones, and annotations without a number.
 */
export const readPageComments = (page: PDFPage, binaries: Binaries): PageComments =>
  atOnce(readInSteps(page, binaries));

/** Reads the comments of a page in steps of less than a millisecond: there may be thousands. */
export function* readInSteps(page: PDFPage, binaries: Binaries): Steps<PageComments> {
  const now = new Date().toISOString();
  for (const entry of itemsAt(page.node, 'Annots')) {
    // The first look at an entry reads it from the file.
    page.doc.context.lookup(entry);
    yield;
  }
  const list = numbered(page);
  const stored = new Map(list.map(({ ref, dict }) => [ref, parseJson(textAt(dict, DATA_KEY))]));
  const own = new Map(Array.from(stored).flatMap(([ref, copy]) => (isComment(copy) ? [[ref, copy] as const] : [])));
  const byId = new Map<unknown, PDFRef>(Array.from(own, ([ref, { id }]) => [id, ref]));
  const parentOf = ({ ref, dict }: NumberedAnnotation) => {
    // A comment of ours remains one, whatever other programs make of it.
    if (own.has(ref) || isGrouped(dict)) return undefined;
    const copy = stored.get(ref);
    return asRef(entryAt(dict, 'IRT')) ?? byId.get(isRecord(copy) ? copy.reply : undefined);
  };
  const threads = threadsOf(list, parentOf);
  const ranks = new Map<PDFRef | undefined, number>(list.map(({ ref, index }) => [ref, index]));

  const result: PageComments = { comments: [], taken: [] };
  const ids = new Set<string>();
  for (const { ref, dict, index } of list) {
    yield;
    const isNote = threads.isAnswer(ref) || setsState(dict);
    const found = isNote || isHidden(dict) ? undefined : readComment(dict, own.get(ref), binaries, now);
    if (!found) continue;
    const comment = own.has(ref) || !ids.has(found.id) ? found : { ...found, id: `${found.id}-${index}` };
    ids.add(comment.id);
    const notes = threads.answersTo(ref);
    const partOf = isGrouped(dict) ? ranks.get(asRef(entryAt(dict, 'IRT'))) : undefined;
    // States are notes of the comment that leads the proposal. Old private copies have a review of their own.
    const told = partOf === undefined || comment.review ? comment : withoutStates(comment);
    const read = { ...withThread(told, notes, now), origin: index };
    const thread = notes.map(note => note.index);
    result.comments.push(read);
    const shownNotes = unlessEmpty(notes.flatMap(({ ref, dict }) => (isSeen(dict) ? objectId(ref) : [])));
    const annotationId = objectId(ref);
    const copy = own.get(ref);
    const isGuest = !copy || copy.guest === true;
    result.taken.push({
      index,
      annotationId,
      read,
      hasLook: hasLook(dict),
      ...(isGuest && { isGuest }),
      ...(isGuest && isDrawnStamp(dict) && { isDrawnStamp: true }),
      thread,
      ...(partOf !== undefined && { partOf }),
      ...(shownNotes && { shownNotes }),
    });
  }
  return result;
}

const withoutStates = (comment: Annotation): Annotation =>
  compact({ ...comment, history: unlessEmpty((comment.history ?? []).filter(({ action }) => action !== 'state')) });

export function privateCopy(annotation: PDFDict) {
  const copy = parseJson(textAt(annotation, DATA_KEY));
  return isComment(copy) ? copy : undefined;
}

/** The private copy of a comment; that of a note beside it has no name of its own. */
const isComment = (copy: unknown): copy is Fields & { id: string } => isRecord(copy) && typeof copy.id === 'string';

/** Each annotation once, even where a damaged page lists it again. */
function numbered(page: PDFPage): NumberedAnnotation[] {
  const seen = new Set<PDFRef>();
  return annotations(page).flatMap(({ ref, ...annotation }) => {
    if (!ref || seen.has(ref)) return [];
    seen.add(ref);
    return [{ ref, ...annotation }];
  });
}
