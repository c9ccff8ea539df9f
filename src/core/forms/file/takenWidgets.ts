import type { Rect } from '../../geometry/geometry';
import { annotations, removeAnnotationRefs } from '../../pdf/annotations';
import { dictAt, entryAt, objectId, setEntry } from '../../pdf/objects';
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

/**
 * Takes the deleted ones from their page, and says whether there were any: a field that is left without widgets goes when
 * the form is rebuilt. The others come to their new places, before anything asks what lies where.
 */
export function settleTakenWidgets(
  page: PDFPage,
  fields: readonly FormField[],
  taken: ReadonlyMap<string, TakenWidget>,
): boolean {
  const going: PDFRef[] = [];
  for (const { id, deleted, rect, read } of fields) {
    const known = taken.get(id);
    if (known && deleted) going.push(known.widgetRef);
    else if (known && !isSameRect(rect, read?.rect)) setEntry(known.widget, 'Rect', rect);
  }
  removeAnnotationRefs(page, going);
  for (const ref of going) page.doc.context.delete(ref);
  return going.length > 0;
}

const isSameRect = (rect: Rect, other: Rect | undefined) => rect.every((side, at) => side === other?.[at]);
