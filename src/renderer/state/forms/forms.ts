// The form of the open document, as all parts of the window know it.

import type { Pages } from '../../../core/document/pageList';
import { type PageRef, placeOf } from '../../../core/document/pageRef';
import { type DocumentForm, joinForms } from '../../../core/forms/documentForm';
import type * as joinRecords from '../../../core/forms/fields/joinRecords';
import { type FormValues, isSameAnswer } from '../../../core/forms/formValue';
import type { FileForm, FormWidget } from '../../../core/forms/formWidget';
import { byText } from '../../../shared/byText';
import type { DocumentSource } from '../../pdf/opening/source';
import { fileForm } from '../../pdf/reading/fileForm';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';

export type RecordsOfFields = typeof joinRecords;

export const forms = defineSlice({
  /** The forms of the present files that have been read. */
  read: new Map() as ReadonlyMap<DocumentSource, FileForm>,
  /** The fields that a button has hidden, and those that one has shown though the file hides them. */
  shown: new Map() as ReadonlyMap<string, boolean>,
  /** What makes fields of the user's records. It comes with the first form, or the first field that is made. */
  records: null as RecordsOfFields | null,
});

type Read = ReadonlyMap<DocumentSource, FileForm>;

/** What these pages hold of the forms that have been read. */
function formOfFiles(
  read: Read,
  sources: readonly DocumentSource[],
  pages: readonly Pick<PageRef, 'sourceId' | 'pageIndex'>[],
  left: readonly string[] = [],
) {
  return joinForms(
    sources.flatMap(source => {
      const form = read.get(source);
      const own = pages.flatMap(({ sourceId, pageIndex }) => (sourceId === source.id ? pageIndex : []));
      const start = `${source.id} `;
      const gone = left.flatMap(widget => (widget.startsWith(start) ? widget.slice(start.length) : []));
      return form ? { form, pages: new Set(own), left: new Set(gone) } : [];
    }),
  );
}

const NO_NAMES: ReadonlySet<string> = new Set();
const NO_WIDGETS: readonly FormWidget[] = [];

/** Of a page, as its file has them. */
export const widgetsInFile = (read: Read, source: DocumentSource | undefined, pageIndex: number) =>
  (source && read.get(source)?.widgets.get(pageIndex)) ?? NO_WIDGETS;

function recordsOn(records: RecordsOfFields | null, read: Read, sources: readonly DocumentSource[], pages: Pages) {
  const made = records ? pages.filter(({ fields }) => fields.length) : [];
  if (!records || made.length === 0) return [];
  const sourceOf = new Map(sources.map(source => [source.id, source]));
  return made.flatMap(({ sourceId, pageIndex, fields }) =>
    records.statementsOf({ widgets: widgetsInFile(read, sourceOf.get(sourceId), pageIndex), fields }),
  );
}

/** What pages hold of the forms that have been read, and of the fields that no file has yet. */
export function formOn(
  { read, records }: { read: Read; records: RecordsOfFields | null },
  sources: readonly DocumentSource[],
  pages: Pages,
): DocumentForm {
  const form = formOfFiles(read, sources, pages, records?.widgetsLeft(pages));
  return records ? records.joinRecords(form, recordsOn(records, read, sources, pages)) : form;
}

/** Which pages of which files the document has: another text only when that changes. */
const placedPages = derive(
  ({ get }) => [get(documentState).pages],
  pages => [...new Set(pages.map(placeOf))].join('\n'),
);

const leftWidgets = derive(
  ({ get }) => [get(forms).records, get(documentState).pages],
  (records, pages) => records?.widgetsLeft(pages).join('\n') ?? '',
);

const filesForm = derive(
  ({ get }) => {
    const { read } = get(forms);
    // Pages only matter once fields are read: the first picture of a document comes before.
    return [read, get(documentState).sources, read.size ? get(placedPages) : '', get(leftWidgets)];
  },
  (read, sources, placed, left) => {
    const places = placed.split('\n');
    const pages = places.map(place => ({
      sourceId: place.replace(/^\d+ /, ''),
      pageIndex: Number.parseInt(place, 10),
    }));
    return formOfFiles(read, sources, pages, left.split('\n'));
  },
);

/** What the records say of their fields, as one text: another one only when they say something else. */
const saidOfFields = derive(
  ({ get }) => [get(forms).records, get(forms).read, get(documentState).sources, get(documentState).pages],
  (...state) => recordsOn(...state).join('\n'),
);

export const documentForm = derive(
  ({ get }) => [get(filesForm), get(forms).records, get(saidOfFields)],
  (form, records, said) => (said && records ? records.joinRecords(form, said.split('\n')) : form),
);

/** The fields of which the user has changed more than a place. */
export const changedFieldNames = derive(
  ({ get }) => [get(forms).records, get(saidOfFields)],
  (records, said) => (said && records ? records.namesSaid(said.split('\n')) : NO_NAMES),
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
