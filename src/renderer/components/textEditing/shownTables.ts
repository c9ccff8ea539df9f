import type { PageRef } from '../../../core/document/pageRef';
import { isInRect, type Point, type Rect, shareInside } from '../../../core/geometry/geometry';
import { moveAt } from '../../../core/pageObjects/moveAt';
import type { DrawnTable } from '../../../core/tables/findDrawnTables';

const areaOfTable = ({ xs, ys }: Pick<DrawnTable, 'xs' | 'ys'>): Rect => [
  xs[0] ?? 0,
  ys.at(-1) ?? 0,
  xs.at(-1) ?? 0,
  ys[0] ?? 0,
];

/** A printed table where its page shows it: its rules go along with the text that makes room. */
export function shownTable(table: DrawnTable, { movedRules = [] }: Pick<PageRef, 'movedRules'>) {
  const inFile = areaOfTable(table);
  const move = movedRules.find(({ zone }) => shareInside(inFile, zone) > 0.9);
  if (!move) return { ...table, inFile, area: inFile, move };
  const [left, , , top] = inFile;
  const xs = table.xs.map(x => x + moveAt([x, top], move)[0]);
  const ys = table.ys.map(y => y + moveAt([left, y], move)[1]);
  return { ...table, xs, ys, inFile, area: areaOfTable({ xs, ys }), move };
}

/** The cell of a printed table around a point of the page, both in page space. */
export function printedCellAt(
  point: Point,
  tables: readonly DrawnTable[],
  page: Pick<PageRef, 'movedRules' | 'erasedZones'>,
): Rect | undefined {
  for (const table of tables) {
    const { xs, ys, cells, inFile } = shownTable(table, page);
    if (page.erasedZones?.some(zone => shareInside(inFile, zone) > 0.5)) continue;
    for (const { row, column, span, down } of cells) {
      const [left, right, top, bottom] = [xs[column], xs[column + span], ys[row], ys[row + down]];
      if (left === undefined || right === undefined || top === undefined || bottom === undefined) continue;
      const cell: Rect = [left, bottom, right, top];
      if (isInRect(point, cell)) return cell;
    }
  }
  return undefined;
}
