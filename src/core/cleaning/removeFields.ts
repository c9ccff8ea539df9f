import type { Losses } from '../document/losses';
import { dropFormActions } from '../flattening/dropFormActions';
import { flattenNoting } from '../flattening/flattenNoting';
import { isField } from '../forms/file/fieldTree';
import { dropUnshownFields } from '../forms/file/rebuildAcroForm';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { asDict, nameAt } from '../pdf/objects';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { isTagged } from '../structure/mergeStructure';
import { loseAnnotations } from './loseAnnotations';

const isWidget = ({ dict }: PageAnnotation) => nameAt(dict, 'Subtype') === 'Widget';
export const widgetsOn = (page: PDFPage) => annotations(page).filter(isWidget);

/** Takes the fields out with their answers. */
export function removeFields(doc: PDFDocument, losses: Losses): number {
  const count = doc.getPages().flatMap(widgetsOn).length;
  for (const page of doc.getPages()) loseAnnotations(page, isWidget, losses);
  dropUnshownFields(doc);
  dropFormActions(doc);
  // A field that the form doesn't list would come back by an action that names it.
  for (const [ref, object] of doc.context.enumerateIndirectObjects()) {
    const dict = asDict(object);
    if (dict && isField(dict)) doc.context.delete(ref);
  }
  return count;
}

/** Draws them into their pages. Those that pages can't show stay fields, and are named. */
export const flattenFields = (doc: PDFDocument, losses: Losses, failedFields: readonly string[]) =>
  flattenNoting(doc, { comments: [], fields: true }, losses, { failedFields, hasTags: isTagged(doc) });
