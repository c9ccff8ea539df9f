/*
 * Picks out pages where moved text would part form fields from what they belong to. It only reads
 * the flows already worked out and tests the fields of each page against the text leaving it.
 */
import { sharesColumn } from '../../../../core/advancedEditor/layout/columns';
import { extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import { intersect, moveRect, type Rect } from '../../../../core/geometry/geometry';
import { type FlowedPage, textFlow } from '../../../state/advancedEditor/textFlow';
import type { AppWindow } from '../../../window/appWindow';

/** The ids of pages with form fields whose text leaves, or text above them: fields stay there, close together if need be. */
export const partedFields = (app: AppWindow): ReadonlySet<string> => {
  const { pages, arrivals } = app.get(textFlow);
  // The later entry wins for an id in both maps, so an arrival replaces the page's own flow.
  return new Set([...new Map([...pages, ...arrivals])].flatMap(([id, flowed]) => (partsFields(flowed) ? id : [])));
};

function partsFields({ flow: { companions, leaving }, onPage: { fields } }: FlowedPage): boolean {
  const own = fields.flatMap(({ rect }) => {
    const along = companions.alongText(rect);
    return along ? { rect, leaves: along.leaves, now: moveRect(rect, companions.withinPage(rect) ?? [0, 0]) } : [];
  });
  const isBelowLeaving = (rect: Rect) =>
    leaving.some(({ block, notes }) => {
      // A larger perp is higher up: the text counts only when its lower edge lies above the
      // field's, in a shared column.
      const [text, field] = [block.bbox, rect].map(place => extentsAt(place, block.angle));
      return !notes && !!text && !!field && text.perp[0] > field.perp[0] && sharesColumn(text, field);
    });
  // Fields that overlapped before moving don't count.
  return own.some(
    ({ rect, leaves, now }, at) =>
      leaves ||
      isBelowLeaving(rect) ||
      own.slice(at + 1).some(other => intersect(now, other.now) && !intersect(rect, other.rect)),
  );
}
