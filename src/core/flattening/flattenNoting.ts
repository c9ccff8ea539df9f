import type { Losses } from '../document/losses';
import { formOf } from '../forms/file/fieldTree';
import { itemsAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { dropFormActions } from './dropFormActions';
import type { FlattenChoice } from './flattenChoice';
import { flattenPages } from './flattenPages';

const hasFields = (doc: PDFDocument) => itemsAt(formOf(doc), 'Fields').length > 0;

/** Flattens a document, and notes what has gone. Gives how many annotations have, and the names of fields that stay. */
export async function flattenNoting(
  doc: PDFDocument,
  choice: Pick<FlattenChoice, 'comments' | 'fields'>,
  losses: Losses,
  { failedFields, hasTags }: { failedFields: readonly string[]; hasTags: boolean },
) {
  const hadFields = hasFields(doc);
  const { removed, files, tags, keptFields } = await flattenPages(doc, choice, failedFields, hasTags);
  if (hadFields && !hasFields(doc)) dropFormActions(doc);
  losses.files.push(...files);
  losses.annotations ||= removed > 0;
  for (const [ref, tag] of tags) losses.tags.drawn.set(ref, tag);
  return { removed, keptFields };
}
