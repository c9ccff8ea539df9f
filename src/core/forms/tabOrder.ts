import { boundsUnder, type Rect } from '../document/geometry';
import { readingMatrix } from '../document/viewGeometry';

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
