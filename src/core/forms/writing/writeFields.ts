import { appendAnnotations } from '../../pdf/annotations';
import { asDict, deleteEntries, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import type { FormField } from '../fields/formField';
import { formOf } from '../file/fieldTree';
import type { TakenWidget } from '../file/takenWidgets';
import { changeField } from './changeField';
import { type DrawnField, type DrawTools, drawFields } from './drawFields';
import { fontName } from './fieldLook';
import { formNames } from './formNames';
import { fieldMaker } from './makeField';
import { renameFields } from './renameFields';
import type { WidgetTools } from './widgetEntries';

export type FieldTools = DrawTools & WidgetTools;

export interface PageFields {
  page: PDFPage;
  fields: readonly FormField[];
  /** What the file has of them, by their ids. */
  taken: ReadonlyMap<string, TakenWidget>;
}

/** Writes the fields that were made, and what was changed into those of the file. Gives the widgets of each page by the ids. */
export async function writeFields(
  doc: PDFDocument,
  pages: readonly PageFields[],
  tools: FieldTools = {},
): Promise<ReadonlyMap<string, PDFRef>[]> {
  const all = pages.flatMap(({ fields }) => fields.filter(field => !field.deleted));
  // XFA data would show the fields as they were.
  if (pages.some(({ fields }) => fields.length)) deleteEntries(formOf(doc), 'XFA');
  if (all.length === 0) return pages.map(() => new Map());
  const form = ensureForm(doc);
  const names = formNames(doc);
  const written = pages.map(() => new Map<string, PDFRef>());
  const drawn: DrawnField[] = [];

  // A redaction may have taken them.
  const changed = pages.flatMap(({ fields, taken }, at) =>
    fields.flatMap(record => {
      const ref = taken.get(record.id)?.widgetRef;
      const widget = ref && !record.deleted && asDict(doc.context.lookup(ref));
      if (!widget) return [];
      written[at]?.set(record.id, ref);
      return { ref, widget, record };
    }),
  );
  const renamed = changed.filter(({ record }) => record.name !== record.read?.name);
  for (const ref of renameFields(
    doc,
    names,
    renamed.map(({ ref, record }) => ({ ref, name: record.name })),
  ))
    drawn.push({ widget: doc.context.lookup(ref) as PDFDict });
  for (const { widget, record } of changed) drawn.push(...changeField(doc, form, widget, record, tools));

  const makeField = fieldMaker(doc, form, names, all, tools);
  for (const [at, { page, fields, taken }] of pages.entries()) {
    const made = fields
      .filter(({ id, deleted }) => !deleted && !taken.has(id))
      .map(record => {
        const field = makeField(page, record);
        written[at]?.set(record.id, field.ref);
        drawn.push(field);
        return field.ref;
      });
    if (made.length) appendAnnotations(page, made);
  }
  await drawFields(doc, drawn, tools);
  return written;
}

/** The document's form. A new one has what every reader needs to fill it in. */
function ensureForm(doc: PDFDocument): PDFDict {
  const known = formOf(doc);
  if (known) return known;
  const form = doc.context.obj({ Fields: [] }) as PDFDict;
  setEntry(doc.catalog, 'AcroForm', doc.context.register(form));
  fontName(form, 'Signs');
  setEntry(form, 'DA', textString(`/${fontName(form, 'Helvetica')} 0 Tf 0 g`));
  return form;
}
