import { appendAnnotations } from '../../pdf/annotations';
import { setEntry } from '../../pdf/objects';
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
  if (all.length === 0) return pages.map(() => new Map());
  const form = ensureForm(doc);
  const makeField = fieldMaker(doc, form, formNames(doc), all, tools);
  const drawn: DrawnField[] = [];

  const written = pages.map(({ page, fields, taken }) => {
    const widgets = new Map<string, PDFRef>();
    const added: PDFRef[] = [];
    for (const record of fields) {
      const known = taken.get(record.id);
      // A redaction may have taken it.
      if (record.deleted || (known && !doc.context.lookup(known.widgetRef))) continue;
      if (known) drawn.push(...changeField(doc, form, known, record, tools));
      else {
        const field = makeField(page, record);
        drawn.push(field);
        added.push(field.ref);
      }
      widgets.set(record.id, known?.widgetRef ?? (added.at(-1) as PDFRef));
    }
    if (added.length) appendAnnotations(page, added);
    return widgets;
  });
  await drawFields(doc, drawn, tools);
  return written;
}

/** One that every reader can fill in. */
function ensureForm(doc: PDFDocument): PDFDict {
  const known = formOf(doc);
  if (known) return known;
  const form = doc.context.obj({ Fields: [] }) as PDFDict;
  setEntry(doc.catalog, 'AcroForm', doc.context.register(form));
  fontName(form, 'Signs');
  setEntry(form, 'DA', textString(`/${fontName(form, 'Helvetica')} 0 Tf 0 g`));
  return form;
}
