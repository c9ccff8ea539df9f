import { centerOf, isInRect, moveRect, type Rect } from '../../geometry/geometry';
import type { DocxPage } from './exportPage';
import { placeOfSegment } from './segments';

/** What stands in an area of a page, as a page of its size. Text that lies half in it is taken or left as a whole. */
export function clipDocxPage({ lines, images, links }: DocxPage, area: Rect): DocxPage {
  const [x1, y1, x2, y2] = area;
  const inside = <Item extends { rect: Rect }>(items: readonly Item[]) =>
    items.flatMap(item =>
      isInRect(centerOf(item.rect), area) ? [{ ...item, rect: moveRect(item.rect, [-x1, -y1]) }] : [],
    );
  return {
    width: x2 - x1,
    height: y2 - y1,
    lines: lines.flatMap(line => {
      const segments = line.segments
        .filter(segment => isInRect(placeOfSegment(line, segment), area))
        .map(segment => ({
          ...segment,
          x: segment.x - x1,
          ...(segment.y !== undefined && { y: segment.y - y1 }),
        }));
      return segments.length ? [{ ...line, segments, y: line.y - y1 }] : [];
    }),
    images: inside(images),
    links: inside(links),
    // Fills and rules of a part would only be in the way.
    shades: [],
    rules: [],
    boxes: [],
  };
}
