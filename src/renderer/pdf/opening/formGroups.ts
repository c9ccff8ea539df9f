import type { PageIds, Pages } from '../../../core/document/pageList';
import type { FormValues } from '../../../core/forms/formValue';
import { withPauses } from '../../../core/pdf/steps';
import { createPauses } from '../drawing/inTurn';
import type { OpenedSource } from './openSource';
import { type DocumentSource, editableDoc } from './source';

const rules = () => import('../../../core/forms/file/formGroups');

/** The document that files come into. */
export interface PresentDocument {
  sources: readonly DocumentSource[];
  pages: Pages;
  answers: FormValues;
}

export const NO_DOCUMENT: PresentDocument = { sources: [], pages: [], answers: {} };

/** Pages of the document give way to some of the one file that comes. */
export interface Replacement {
  replaced: PageIds;
  take(coming: Pages): Pages | undefined;
}

/** Which pages of a file come, by its rank among those that are opened; undefined for all. */
export type TakePages = (coming: Pages, file: number) => Pages | undefined;

const indicesOf = (id: string, pages: Pages) =>
  new Set(pages.flatMap(({ sourceId, pageIndex }) => (sourceId === id ? pageIndex : [])));

/** The full names that no file has for these fields. */
const newNames = (pages: Pages) =>
  pages.flatMap(({ fields }) =>
    fields.flatMap(({ name, read, deleted }) => (deleted || name === read?.name ? [] : name)),
  );

/**
 * Files come into a document. Each form gets its group before anything is read of it, and keeps it: answers go by the
 * names of their fields, in every state of the document.
 */
export async function groupForms(
  opened: readonly Pick<OpenedSource, 'source' | 'pages'>[],
  present: PresentDocument,
  replacement?: Replacement,
  take: TakePages | undefined = replacement?.take,
) {
  if (opened.length + present.sources.length < 2) return;
  const coming = opened.map(({ source }) => source);
  const [{ applyGroups, chooseGroups }, added, others] = await Promise.all([
    rules(),
    read(coming),
    read(present.sources),
  ]);
  const docs = added.map(({ doc }) => doc);
  const otherDocs = others.map(({ doc }) => doc);
  const taken = opened.flatMap(({ pages }, at) => take?.(pages, at) ?? pages);
  const pagesIn = (files: typeof added, pages: Pages) =>
    files.map(({ source, doc }) => ({ doc, group: source.formGroup, pages: indicesOf(source.id, pages) }));
  const pause = createPauses();
  const [only] = opened.length === 1 ? added : [];
  const corrected =
    only && replacement && (await findCorrected(only, opened[0]?.pages ?? [], others, present, replacement));
  const names = [...newNames(present.pages), ...Object.keys(present.answers)];
  const choosing = () => chooseGroups(pagesIn(added, taken), pagesIn(others, present.pages), names);
  const groups = corrected ? [corrected.group] : await withPauses(choosing(), pause);
  for (const [at, { source }] of added.entries()) source.formGroup = groups[at];
  await withPauses(applyGroups([...docs, ...otherDocs], groups), pause);
}

type Read = Awaited<ReturnType<typeof read>>[number];

async function findCorrected(
  { source, doc }: Read,
  coming: Pages,
  others: readonly Read[],
  { pages, answers }: PresentDocument,
  { replaced, take }: Replacement,
) {
  const taken = take(coming);
  if (!taken || !source.fieldCount) return undefined;
  const { correctedGroup } = await import('../../../core/forms/file/correctedForm');
  const going = pages.filter(page => replaced.has(page.id));
  const staying = pages.filter(page => !replaced.has(page.id));
  const present = others.map(({ source: { id, formGroup }, doc }) => ({
    doc,
    group: formGroup,
    replaced: indicesOf(id, going),
    staying: indicesOf(id, staying),
  }));
  const apart = new Set(newNames(staying));
  return withPauses(correctedGroup(doc, indicesOf(source.id, taken), present, answers, apart), createPauses());
}

/** Reads the files that our own reader can open: the others can't be saved. */
async function read(sources: readonly DocumentSource[]) {
  const opened = sources.map(async source => ({ source, doc: await editableDoc(source) }));
  return (await Promise.allSettled(opened)).flatMap(result => (result.status === 'fulfilled' ? result.value : []));
}

/** For a file that has been opened anew. */
export async function keepGroup({ editable, formGroup }: Pick<DocumentSource, 'editable' | 'formGroup'>) {
  if (!formGroup) return;
  const [{ applyGroups }, doc] = await Promise.all([rules(), editable]);
  await withPauses(applyGroups([doc], [formGroup]), createPauses());
}
