import type { Band } from '../structure/tables/bands';

type Columns = readonly Band[];

export interface PlacedTable {
  page: number;
  columns: Columns;
  /** What stands above its columns, where it can be told. */
  heading: string | undefined;
}

/**
 * The columns of the sheet for those of each table of a document. One that goes on has the same ones on all its pages,
 * though some are empty on one of them.
 */
export function alignTables(tables: readonly PlacedTable[]): number[][] {
  const shared: Band[][] = [];
  let last: string | undefined;
  for (const [index, { page, columns, heading }] of tables.entries()) {
    const before = shared.at(-1) ?? [];
    const mayGoOn = tables[index - 1]?.page === page - 1 && (!heading || heading === last) && goesOn(before, columns);
    if (!mayGoOn || heading) last = heading;
    shared.push(mayGoOn ? joinInto(before, columns) : columns.map(column => ({ ...column })));
  }
  return tables.map(({ columns }, table) =>
    columns.map(column => shared[table]?.findIndex(known => overlaps(known, column)) ?? 0),
  );
}

const overlaps = (a: Band, b: Band) => a.x1 < b.x2 && b.x1 < a.x2;

/** Most columns have their counterpart, and none has two. */
function goesOn(before: Columns, columns: Columns): boolean {
  const counts = (some: Columns, others: Columns) =>
    some.map(column => others.filter(other => overlaps(column, other)).length);
  const [found, back] = [counts(columns, before), counts(before, columns)];
  const common = found.filter(count => count === 1).length;
  return common >= 2 && common * 2 > columns.length && [...found, ...back].every(count => count <= 1);
}

/** The pages before have the same list, and so the new columns too. */
function joinInto(shared: Band[], columns: Columns): Band[] {
  for (const column of columns) {
    const known = shared.find(known => overlaps(known, column));
    if (known) {
      known.x1 = Math.min(known.x1, column.x1);
      known.x2 = Math.max(known.x2, column.x2);
    } else shared.push({ ...column });
  }
  return shared.sort((a, b) => a.x1 - b.x1);
}
