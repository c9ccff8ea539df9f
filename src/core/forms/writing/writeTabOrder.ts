import type { DocumentExtras } from '../../document/extras';
import { asDict, asRef, deleteEntries, itemsAt, nameAt, objectId, setEntry, setList } from '../../pdf/objects';
import type { PDFObject, PDFPage, PDFRef } from '../../pdf/pdflib';
import { idOfWidget } from '../fields/formField';
import { inManualOrder } from '../tabOrder';

/** Of the pages that have one (ISO 32000-1, 12.5.1). */
const TABS = { rows: 'R', columns: 'C', structure: 'S' } as const;

interface PlacedFields {
  page: PDFPage;
  sourcePage: PDFPage;
  /** As they were copied, in the order of the source page's. */
  annots: readonly PDFObject[];
  /** By the ids of their records. */
  fieldWidgets: ReadonlyMap<string, PDFRef>;
}

/** The order in which one passes from field to field. Those that `ids` doesn't name come last. */
export function writeTabOrder(
  placed: PlacedFields,
  order: NonNullable<DocumentExtras['fieldTabOrder']>,
  ids: readonly string[] = [],
) {
  const { page, sourcePage, annots, fieldWidgets } = placed;
  if (order !== 'manual') return setEntry(page.node, 'Tabs', TABS[order]);
  // Readers then go by the list of annotations.
  deleteEntries(page.node, 'Tabs');
  if (ids.length === 0) return;
  const names = new Map<PDFObject | undefined, string>();
  for (const [rank, entry] of itemsAt(sourcePage.node, 'Annots').entries()) {
    const ref = asRef(entry);
    if (ref) names.set(annots[rank], idOfWidget(objectId(ref)));
  }
  for (const [id, ref] of fieldWidgets) names.set(ref, id);

  const isWidget = (entry: PDFObject) => nameAt(asDict(page.doc.context.lookup(entry)), 'Subtype') === 'Widget';
  const all = itemsAt(page.node, 'Annots');
  const widgets = inManualOrder(all.filter(isWidget), ids, entry => names.get(entry) ?? '');
  setList(page.node, 'Annots', [...all.filter(entry => !isWidget(entry)), ...widgets]);
}
