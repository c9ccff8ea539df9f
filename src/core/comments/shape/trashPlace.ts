import { intersect, type Point, type Rect, type Size } from '../../geometry/geometry';

/** Of the button that deletes a comment. All here is in pixels of the page as it is shown. */
export const TRASH_SIZE = 26;

const squareAt = ([x, y]: Point): Rect => [x, y, x + TRASH_SIZE, y + TRASH_SIZE];

/**
 * Beside the comment whose frame is `box`, where the button covers no other. In a crowded place only a selected comment
 * has one.
 */
export function trashPlace(
  [left, top, right, bottom]: Rect,
  page: Size,
  others: readonly Rect[],
  selected: boolean,
): Point | undefined {
  const places: Point[] = [
    [right - TRASH_SIZE, top - TRASH_SIZE - 2],
    [right + 2, top],
    [right - TRASH_SIZE, bottom + 2],
    [left - TRASH_SIZE - 2, top],
  ];
  const onPage = places.filter(
    ([x, y]) => x >= 0 && y >= 0 && x + TRASH_SIZE <= page.width && y + TRASH_SIZE <= page.height,
  );
  const free = onPage.find(place => !others.some(other => intersect(other, squareAt(place))));
  return free ?? (selected ? (onPage[0] ?? [right - TRASH_SIZE, top]) : undefined);
}
