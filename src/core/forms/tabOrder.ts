import type { DocumentExtras } from '../document/extras';
import { boundsUnder, type Rect } from '../geometry/geometry';
import { readingMatrix } from '../geometry/viewGeometry';
import { type FormWidget, fieldIdOf } from './formWidget';

/** As a page names the order of its fields, if it has one (ISO 32000-1, 12.5.1). */
export const TAB_ORDERS: Readonly<Record<string, 'rows' | 'columns'>> = { R: 'rows', C: 'columns' };

interface Line<Item> {
  across: number;
  extent: number;
  items: { along: number; item: Item }[];
}

/**
 * The fields of a page from line to line, or from column to column, as the page is read when it is turned so. Those that
 * lie at one height are a line, also when they stand a little lower than its first one.
 */
export function tabSequence<Item extends { rect: Rect }>(
  items: readonly Item[],
  order: 'rows' | 'columns',
  rotation = 0,
): Item[] {
  const matrix = readingMatrix(rotation);
  const measured = items.map(item => {
    const [x1, y1, x2, y2] = boundsUnder(matrix, item.rect);
    return order === 'rows'
      ? { item, across: -(y1 + y2) / 2, along: x1, extent: y2 - y1 }
      : { item, across: (x1 + x2) / 2, along: -y2, extent: x2 - x1 };
  });
  const lines: Line<Item>[] = [];
  for (const { across, extent, ...placed } of measured.toSorted((a, b) => a.across - b.across)) {
    const last = lines.at(-1);
    if (last && across - last.across < Math.min(last.extent, extent) / 2) last.items.push(placed);
    else lines.push({ across, extent, items: [placed] });
  }
  return lines.flatMap(({ items }) => items.toSorted((a, b) => a.along - b.along).map(({ item }) => item));
}

/** Items that the list names come first, in its order. */
export function inManualOrder<Item>(
  items: readonly Item[],
  ids: readonly string[],
  idOf: (item: Item) => string,
): Item[] {
  const ranks = new Map(ids.map((id, rank) => [id, rank]));
  const rankOf = (item: Item) => ranks.get(idOf(item)) ?? ids.length;
  return items.toSorted((a, b) => rankOf(a) - rankOf(b));
}

/** The widgets of a page, given in the order of their file, as the document wants them. `turnOf` tells how it is turned. */
export function inTabOrder<Widget extends Pick<FormWidget, 'id' | 'rect' | 'record'>>(
  widgets: readonly Widget[],
  { fieldTabOrder: order, manualTabOrder }: Pick<DocumentExtras, 'fieldTabOrder' | 'manualTabOrder'>,
  pageId: string,
  turnOf: () => number,
): readonly Widget[] {
  if (order === 'rows' || order === 'columns') return tabSequence(widgets, order, turnOf());
  const ids = order === 'manual' ? manualTabOrder?.[pageId] : undefined;
  return ids ? inManualOrder(widgets, ids, fieldIdOf) : widgets;
}

/** A field that is clicked again comes after the others. */
export const addPicked = (picked: readonly string[], id: string): readonly string[] => [
  ...picked.filter(other => other !== id),
  id,
];

/** The fields that were clicked, then the others as they were. */
export const pickedTabOrder = (current: readonly string[], picked: readonly string[]): readonly string[] => [
  ...new Set([...picked, ...current]),
];
