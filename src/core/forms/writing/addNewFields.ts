import type { PDFPage, PDFRef } from '../../pdf/pdflib';
import type { FormField } from '../fields/formField';
import type { TakenWidget } from '../file/takenWidgets';
import { type FieldTools, writeFields } from './writeFields';

/** Writes the records of one page, new and changed ones, with their looks. Gives the widgets by the ids of the records. */
export async function addNewFields(
  page: PDFPage,
  fields: readonly FormField[],
  { taken, ...tools }: FieldTools & { taken?: ReadonlyMap<string, TakenWidget> } = {},
): Promise<ReadonlyMap<string, PDFRef>> {
  const [widgets] = await writeFields(page.doc, [{ page, fields, taken: taken ?? new Map() }], tools);
  return widgets ?? new Map();
}
