import { compact, unlessEmpty } from '../../../shared/compact';
import type { ReadingZone } from './readingZone';
import { newZoneId } from './zoneId';

/** The cells that have ids get those of their places, and are still named by the same cells. */
export function withPlainIds(zone: ReadingZone): ReadingZone {
  const { id: base, table } = zone;
  if (!table) return zone;
  const ids = new Map(table.cells.map(({ id, row, col }) => [id, `${base}-l${row + 1}c${col + 1}`]));
  ids.delete(undefined);
  const cells = table.cells.map(cell =>
    compact({
      ...cell,
      id: ids.get(cell.id),
      headers: unlessEmpty(cell.headers?.flatMap(id => ids.get(id) ?? []) ?? []),
    }),
  );
  return { ...zone, table: { ...table, cells } };
}

/** For a copy of its page: what has an id has another one. */
export const copyReadingZone = (zone: ReadingZone) => withPlainIds({ ...zone, id: newZoneId() });
