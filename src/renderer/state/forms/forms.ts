// The form of the open document, as all parts of the window know it.
import { type PageRef, placeOf } from '../../../core/document/pageRef';
import { joinForms } from '../../../core/forms/documentForm';
import { type FormValues, isSameAnswer } from '../../../core/forms/formValue';
import type { FileForm } from '../../../core/forms/formWidget';
import { byText } from '../../../shared/byText';
import type { DocumentSource } from '../../pdf/opening/source';
import { fileForm } from '../../pdf/reading/fileForm';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';

export const forms = defineSlice({
  /** Those of the present sources that have been read. */
  read: new Map() as ReadonlyMap<DocumentSource, FileForm>,
  /** The fields that a button has hidden, and those that one has shown though the file hides them. */
  shown: new Map() as ReadonlyMap<string, boolean>,
});

/** What these pages hold of the forms that have been read. */
export function formOn(
  read: ReadonlyMap<DocumentSource, FileForm>,
  sources: readonly DocumentSource[],
  pages: readonly Pick<PageRef, 'sourceId' | 'pageIndex'>[],
) {
  return joinForms(
    sources.flatMap(source => {
      const form = read.get(source);
      const own = pages.flatMap(({ sourceId, pageIndex }) => (sourceId === source.id ? pageIndex : []));
      return form ? { form, pages: new Set(own) } : [];
    }),
  );
}

/** Which pages of which files the document has: another text only when that changes. */
const placedPages = derive(
  ({ get }) => [get(documentState).pages],
  pages => [...new Set(pages.map(placeOf))].join('\n'),
);

export const documentForm = derive(
  ({ get }) => [get(forms).read, get(documentState).sources, get(placedPages)],
  (read, sources, placed) => {
    const places = placed.split('\n');
    const pages = places.map(place => ({
      sourceId: place.replace(/^\d+ /, ''),
      pageIndex: Number.parseInt(place, 10),
    }));
    return formOn(read, sources, pages);
  },
);

/** The answers as the user has them before his eyes. */
export const formAnswers = derive(
  ({ get }) => [get(documentForm).values, get(documentState).extras.formValues],
  (ofFiles, changed) => ({ ...ofFiles, ...changed }),
);

/** Signatures are fields too: one clicks on them. */
export const hasForm = ({ fieldCount, signatureFieldCount }: DocumentSource) => fieldCount + signatureFieldCount > 0;

/** All forms of the document are read: what is clicked now is a field, or none. */
export const formsAreRead = derive(
  ({ get }) => [get(documentState).sources, get(documentState).arriving, get(forms).read],
  (sources, arriving, read) => !arriving && sources.every(source => !hasForm(source) || read.has(source)),
);

/** For a source that is about to join the document: its fields are there when its pages are. */
export async function readFormAhead(app: Pick<AppWindow, 'get' | 'set'>, source: DocumentSource | undefined) {
  if (!source || !hasForm(source)) return undefined;
  const form = await fileForm(source);
  app.set(forms, { read: new Map([...app.get(forms).read, [source, form]]) });
  return form;
}

/** What the document still holds once its other answers are in a file: passwords, and what a field could not take. */
export const unwrittenAnswers = (answers: FormValues, written: FileForm | undefined): FormValues =>
  Object.fromEntries(
    Object.entries(answers).filter(([name, answer]) => {
      const field = written?.fields.get(name);
      return field && !isSameAnswer(field.value, answer);
    }),
  );

/** Reads the forms that the document has, and waits for them. */
export async function readForms(app: AppWindow) {
  const { sources } = app.get(documentState);
  const found = await Promise.all(
    sources.flatMap(source => (hasForm(source) ? [fileForm(source).then(form => [source, form] as const)] : [])),
  );
  const { sources: present } = app.get(documentState);
  const { read } = app.get(forms);
  const now = new Map([...read, ...found].filter(([source]) => present.includes(source)));
  if (now.size !== read.size || found.some(([source]) => !read.has(source))) app.set(forms, { read: now });
}

/** In the order of the alphabet, to be proposed. */
export async function formFieldNames(app: AppWindow) {
  await readForms(app);
  return [...app.get(documentForm).fields.keys()].sort(byText);
}
