import type { Binaries } from '../../document/binaries';
import type { Fields } from '../../document/soundValues';
import { t } from '../../i18n';
import { type Annotation, newAnnotationId, newReplyId, type Stamp } from '../annotation';
import { checkedComment } from '../checkComment';
import { threadsOf } from '../file/threads';
import { stateNamed, type Thread, withNotes } from '../thread';
import type { ImportedComments } from './importedComments';
import { xfdfBinaries } from './xfdf/binariesIn';
import { drawingOf } from './xfdf/drawingOf';
import { hasComment, readXfdfComment, saidIn } from './xfdf/readComment';
import { readXfdf, type XfdfElement } from './xfdf/readElements';

/** The comments of an XFDF file for a document with so many pages. */
export async function importCommentsXfdf(
  bytes: Uint8Array,
  pageCount: number,
  binaries: Pick<Binaries, 'keep'>,
): Promise<ImportedComments> {
  const file = readXfdf(bytes);
  if (!file) throw new Error(t('Ce fichier n’est pas un fichier XFDF de commentaires.'));
  const { elements, isOwn, sheets, isWhole } = file;
  const now = new Date().toISOString();
  const heldBy = xfdfBinaries(binaries);
  const drawings = new Map<string, Uint8Array>();
  let isIncomplete = !isWhole;

  function commentOf(element: XfdfElement) {
    const { name, attributes } = element;
    // A state is nothing without its comment.
    if (pageOf(element) >= pageCount || attributes.has('state')) return undefined;
    const fields = readXfdfComment(element, isOwn, now);
    return name === 'stamp' || name === 'fileattachment' ? withHeld(element, fields) : checkedComment(fields);
  }

  async function withHeld(element: XfdfElement, fields: Fields | undefined): Promise<Annotation | undefined> {
    const { name } = element;
    const held = await heldBy(element);
    // The comment's text is worth something without its file.
    if (name === 'fileattachment' && !held?.attachment) isIncomplete = true;
    const comment = held && checkedComment({ ...fields, ...held });
    const drawing = comment?.kind === 'stamp' && !comment.image && !isOwn && (await drawingOf(element, comment));
    if (!comment || !drawing) return comment;
    drawings.set(comment.id, drawing);
    // The picture shows the stamp as it stands on the page, turned and transparent.
    return { ...comment, rotation: 0, opacity: 1 } as Stamp;
  }

  const listed: Listed[] = [];
  /** By the name of the comment that leads each. */
  const proposals = new Map<string | undefined, string>();
  for (const element of elements) {
    if (element.name === 'popup') continue;
    // What became a comment isn't kept in memory twice.
    const note = answeredBy(element) ? element : undefined;
    const read = note ? undefined : commentOf(element);
    const comment = read instanceof Promise ? await read : read;
    const leader = leaderOf(element);
    if (leader) proposals.set(leader, newAnnotationId());
    listed.push({
      ref: { kind: element.name, id: element.attributes.get('name'), page: pageOf(element) },
      comment,
      note,
      leader,
    });
  }

  const byId = new Map(listed.toReversed().map(({ ref }) => [ref.id, ref]));
  const threads = threadsOf(listed, ({ note }) => note && byId.get(answeredBy(note)));
  const byPage = new Map<number, Annotation[]>();
  const ignoredKinds = new Set<string>();
  let [imported, ignored, outside] = [0, 0, 0];
  for (const { ref, note, comment: known, leader = ref.id } of listed) {
    if (threads.isAnswer(ref)) continue;
    const comment = note ? await commentOf(note) : known;
    if (!comment) {
      ignored++;
      if (!hasComment(ref.kind)) ignoredKinds.add(ref.kind);
      else if (ref.page >= pageCount) outside++;
      continue;
    }
    const proposal = proposals.get(leader);
    if (proposal) comment.proposal = proposal;
    const notes = threads.answersTo(ref).flatMap(answer => answer.note ?? []);
    const comments = byPage.get(ref.page) ?? [];
    comments.push(notes.length ? withNotes(comment, readNotes(notes, now)) : comment);
    byPage.set(ref.page, comments);
    imported++;
  }
  const result = { byPage, imported, ignored, outside, ignoredKinds: [...ignoredKinds], drawings, sheets };
  return isIncomplete ? { ...result, isIncomplete } : result;
}

/** An annotation of the file: a comment, or a note that answers one if that is there. */
interface Listed {
  ref: { kind: string; id: string | undefined; page: number };
  comment: Annotation | undefined;
  note: XfdfElement | undefined;
  /** The name of the comment to whose proposal it belongs. */
  leader: string | undefined;
}

/** From 0; infinite for none. */
function pageOf({ attributes }: XfdfElement) {
  const written = attributes.get('page')?.trim() ?? '';
  return /^\d+$/.test(written) ? Number(written) : Infinity;
}

/** Comments of a group answer nothing: they are one proposal, such as a mark and the text that is to replace it. */
const isGrouped = ({ attributes }: XfdfElement) => attributes.get('replyType') === 'group';
const answeredBy = (element: XfdfElement) => (isGrouped(element) ? undefined : element.attributes.get('inreplyto'));
const leaderOf = (element: XfdfElement) => (isGrouped(element) ? element.attributes.get('inreplyto') : undefined);

function readNotes(notes: readonly XfdfElement[], now: string): Thread {
  const thread: Thread = { replies: [], states: [] };
  for (const note of notes) {
    const said = saidIn(note, now);
    const word = note.attributes.get('state');
    const state = word ? stateNamed(word, note.attributes.get('statemodel')) : undefined;
    if (!word) thread.replies.push({ id: newReplyId(), ...said });
    else if (state !== undefined) thread.states.push({ state, author: said.author, date: said.modified });
  }
  return thread;
}
