import { annotations } from '../../pdf/annotations';
import { itemsAt, nameAt, objectAt, setEntry } from '../../pdf/objects';
import { pageRotation, rectOf } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { TAB_ORDERS, tabSequence } from '../tabOrder';

/**
 * From now on one passes from field to field as the tags go, and these follow the list of annotations. Where it was by
 * rows or columns, the list gets that order.
 */
export function tabByStructure(page: PDFPage) {
  const order = TAB_ORDERS[nameAt(page.node, 'Tabs') ?? ''];
  setEntry(page.node, 'Tabs', 'S');
  if (!order) return;
  const all = itemsAt(page.node, 'Annots');
  const widgets = annotations(page)
    .filter(({ dict }) => nameAt(dict, 'Subtype') === 'Widget')
    .map(({ index, dict }) => ({ index, rect: rectOf(objectAt(dict, 'Rect')) ?? ([0, 0, 0, 0] as const) }));
  if (widgets.length === 0) return;
  const ranks = new Set(widgets.map(({ index }) => index));
  const sorted = tabSequence(widgets, order, pageRotation(page)).flatMap(({ index }) => all[index] ?? []);
  setEntry(page.node, 'Annots', [...all.filter((_, index) => !ranks.has(index)), ...sorted]);
}
