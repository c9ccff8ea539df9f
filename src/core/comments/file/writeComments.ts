import type { PageRef } from '../../document/pageRef';
import { annotations, appendAnnotations, type PageAnnotation, removeAnnotations } from '../../pdf/annotations';
import { asDict, asRef, deleteEntries, entryAt, nameAt, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFRef } from '../../pdf/pdflib';
import type { Annotation } from '../annotation';
import { leadersAmong } from '../proposals';
import { changedKeys } from '../takenComment';
import type { NumberedAnnotation } from './threads';
import { type CommentTools, rewriteComment, writeNewComment } from './writeComment';
import { writeThread } from './writeThread';

/**
 * Writes the comments of a page into its copy. An annotation whose comment says the same stays object for object, and one
 * that has lost its comment goes with its thread. `annots` are the entries of /Annots as they were copied: records name
 * annotations by their ranks there. Says how many have gone.
 */
export async function writeComments(
  page: PDFPage,
  record: Pick<PageRef, 'annotations' | 'takenComments'>,
  annots: readonly PDFObject[],
  tools: CommentTools,
): Promise<number> {
  const { context } = page.doc;
  const placedAt = (index: number): NumberedAnnotation[] => {
    const ref = asRef(annots[index]);
    const dict = ref && asDict(context.lookup(ref));
    return dict ? [{ index, ref, dict }] : [];
  };

  const orphans = new Map(record.takenComments?.map(taken => [taken.index, taken]));
  const added: PDFRef[] = [];
  const written = new Map<Annotation, PDFRef>();
  const removed = new Set<PDFRef>();
  for (const comment of record.annotations) {
    const taken = orphans.get(comment.origin ?? -1);
    const [annotation] = taken ? placedAt(taken.index) : [];
    if (!taken || !annotation) {
      const ref = await writeNewComment(page, comment, tools);
      const thread = writeThread(page, { ref, dict: context.lookup(ref) as PDFDict }, comment);
      added.push(ref, ...thread.added);
      written.set(comment, ref);
      continue;
    }
    orphans.delete(taken.index);
    const changed = changedKeys(comment, taken.read);
    if (changed.length === 0) continue;
    if (changed.includes('contents')) tools.onReworded?.(annotation.ref);
    await rewriteComment(annotation.dict, comment, taken, tools);
    const notes = taken.thread.flatMap(placedAt);
    // Readers show what is said of a proposal with the one that leads it.
    const { partOf } = taken;
    const isLed = partOf !== undefined && record.annotations.some(({ origin }) => origin === partOf);
    const [answered = annotation] = isLed ? placedAt(partOf) : [];
    const thread = writeThread(page, answered, comment, { read: taken.read, notes });
    added.push(...thread.added);
    for (const ref of thread.removed) removed.add(ref);
  }
  for (const { index, thread } of orphans.values()) {
    for (const { ref } of [index, ...thread].flatMap(placedAt)) removed.add(ref);
  }

  for (const [comment, leader] of leadersAmong([...written.keys()])) {
    const dict = asDict(context.lookup(written.get(comment)));
    if (dict) setEntries(dict, { IRT: written.get(leader), RT: 'Group' });
  }

  removeWithWindows(page, removed);
  if (added.length) appendAnnotations(page, added);
  return removed.size;
}

/** With the windows that readers open for them. Deleted, so that no tag and no action keeps them in the file. */
function removeWithWindows(page: PDFPage, refs: ReadonlySet<PDFObject | undefined>) {
  if (refs.size === 0) return;
  const list = annotations(page);
  const windows = new Set(list.flatMap(({ ref, dict }) => (refs.has(ref) ? (entryAt(dict, 'Popup') ?? []) : [])));
  const isWindow = ({ ref, dict }: PageAnnotation) =>
    nameAt(dict, 'Subtype') === 'Popup' && ((ref && windows.has(ref)) || refs.has(entryAt(dict, 'Parent')));
  const gone = new Set(
    list.filter(annotation => refs.has(annotation.ref) || isWindow(annotation)).map(({ ref }) => ref),
  );
  removeAnnotations(page, ({ ref }) => gone.has(ref));
  // What made one proposal with them stands alone.
  for (const { dict } of annotations(page)) if (refs.has(entryAt(dict, 'IRT'))) deleteEntries(dict, 'IRT', 'RT');
  for (const ref of gone) if (ref) page.doc.context.delete(ref);
}
