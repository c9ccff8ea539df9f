import { annotations, removeAnnotationRefs } from '../../pdf/annotations';
import { dictAt, entryAt, objectId } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFRef } from '../../pdf/pdflib';
import type { FormField } from '../fields/formField';

/** The copy of a file's widget that the user has taken over or deleted. */
export interface TakenWidget {
  widget: PDFDict;
  widgetRef: PDFRef;
  /** Its field, which may be the widget itself. */
  field: PDFDict;
}

/** By the ids of the fields. A copy is found by its rank, so nothing may have changed its page's /Annots yet. */
export function findTakenWidgets(sourcePage: PDFPage, copy: PDFPage, fields: readonly FormField[]) {
  const taken = new Map<string, TakenWidget>();
  if (fields.length === 0) return taken;
  const ranks = new Map(annotations(sourcePage).map(({ ref, index }) => [ref && objectId(ref), index]));
  const copies = new Map(annotations(copy).map(annotation => [annotation.index, annotation]));
  for (const { id, origin } of fields) {
    const { ref, dict } = (origin && copies.get(ranks.get(origin) ?? -1)) || {};
    if (!ref || !dict) continue;
    taken.set(id, { widget: dict, widgetRef: ref, field: (!entryAt(dict, 'T') && dictAt(dict, 'Parent')) || dict });
  }
  return taken;
}

/** A field that is left without widgets goes when the form is rebuilt. */
export function removeTakenWidgets(page: PDFPage, taken: ReadonlyMap<string, TakenWidget>) {
  const refs = Array.from(taken.values(), ({ widgetRef }) => widgetRef);
  removeAnnotationRefs(page, refs);
  for (const ref of refs) page.doc.context.delete(ref);
}
