import type { FormValues } from '../../core/forms/formValue';
import { withPauses } from '../../core/pdf/steps';
import { createPauses } from './drawing/inTurn';
import { type DocumentSource, editableDoc } from './source';

const rules = () => import('../../core/forms/file/formGroups');

/**
 * Files come into a document that has these already, and these answers. Each form gets its group before anything is read
 * of it, and keeps it: answers go by the names of their fields, in every state of the document.
 */
export async function groupForms(
  coming: readonly DocumentSource[],
  present: readonly DocumentSource[],
  answers: FormValues,
) {
  if (coming.length + present.length < 2) return;
  const [{ applyGroups, chooseGroups }, added, others] = await Promise.all([rules(), read(coming), read(present)]);
  const docs = added.map(({ doc }) => doc);
  const otherDocs = others.map(({ doc }) => doc);
  const pause = createPauses();
  const groups = await withPauses(chooseGroups(docs, otherDocs, answers), pause);
  for (const [at, { source }] of added.entries()) source.formGroup = groups[at];
  await withPauses(applyGroups([...docs, ...otherDocs], groups), pause);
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
