import type { PageIds, Pages } from '../../../core/document/pageList';
import type { FormValues } from '../../../core/forms/formValue';
import { withPauses } from '../../../core/pdf/steps';
import { createPauses } from '../drawing/inTurn';
import type { OpenedSource } from './openSource';
import { type DocumentSource, editableDoc } from './source';

const rules = () => import('../../../core/forms/file/formGroups');

/** Pages of the document give way to some of the one file that comes. */
export interface Replacement {
  pages: Pages;
  replaced: PageIds;
  take(coming: Pages): Pages | undefined;
}

/**
 * Files come into a document that has these already, and these answers. Each form gets its group before anything is read
 * of it, and keeps it: answers go by the names of their fields, in every state of the document.
 */
export async function groupForms(
  opened: readonly Pick<OpenedSource, 'source' | 'pages'>[],
  present: readonly DocumentSource[],
  answers: FormValues,
  replacement?: Replacement,
) {
  if (opened.length + present.length < 2) return;
  const coming = opened.map(({ source }) => source);
  const [{ applyGroups, chooseGroups }, added, others] = await Promise.all([rules(), read(coming), read(present)]);
  const docs = added.map(({ doc }) => doc);
  const otherDocs = others.map(({ doc }) => doc);
  const pause = createPauses();
  const [only] = opened.length === 1 ? added : [];
  const corrected =
    only && replacement && (await findCorrected(only, opened[0]?.pages ?? [], others, answers, replacement));
  const groups = corrected ? [corrected.group] : await withPauses(chooseGroups(docs, otherDocs, answers), pause);
  for (const [at, { source }] of added.entries()) source.formGroup = groups[at];
  await withPauses(applyGroups([...docs, ...otherDocs], groups), pause);
}

type Read = Awaited<ReturnType<typeof read>>[number];

async function findCorrected(
  { source, doc }: Read,
  coming: Pages,
  others: readonly Read[],
  answers: FormValues,
  { pages, replaced, take }: Replacement,
) {
  const taken = take(coming);
  if (!taken || !source.fieldCount) return undefined;
  const { correctedGroup } = await import('../../../core/forms/file/correctedForm');
  const on = (id: string, some: Pages) =>
    new Set(some.flatMap(({ sourceId, pageIndex }) => (sourceId === id ? pageIndex : [])));
  const present = others.map(({ source: { id, formGroup }, doc }) => ({
    doc,
    group: formGroup,
    replaced: on(
      id,
      pages.filter(page => replaced.has(page.id)),
    ),
    staying: on(
      id,
      pages.filter(page => !replaced.has(page.id)),
    ),
  }));
  return withPauses(correctedGroup(doc, on(source.id, taken), present, answers), createPauses());
}

/** Those that our own reader can open: the others can't be saved. */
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
