import type { FileForm } from '../../../core/forms/formWidget';
import { createPauses } from '../drawing/inTurn';
import { type DocumentSource, editableDoc } from '../opening/source';

const forms = new WeakMap<DocumentSource, Promise<FileForm>>();

/** The form of an opened file, read once. */
export function fileForm(source: DocumentSource): Promise<FileForm> {
  const form = forms.get(source) ?? read(source);
  forms.set(source, form);
  return form;
}

async function read(source: DocumentSource) {
  const [{ readForm }, doc] = await Promise.all([import('../../../core/forms/file/readForm'), editableDoc(source)]);
  return readForm(doc, createPauses());
}
