import type { GridColumn } from './columns';

type Columns = readonly GridColumn[];

/**
 * The columns of the sheet for those of each page. A table that goes on has the same ones on all its pages, though some
 * are empty on one of them.
 */
export function alignPages(pages: readonly Columns[]): number[][] {
  const shared: GridColumn[][] = [];
  for (const columns of pages) {
    const before = shared.at(-1) ?? [];
    shared.push(goesOn(before, columns) ? joinInto(before, columns) : columns.map(column => ({ ...column })));
  }
  return pages.map((columns, page) =>
    columns.map(column => shared[page]?.findIndex(known => overlaps(known, column)) ?? 0),
  );
}

const overlaps = (a: GridColumn, b: GridColumn) => a.left < b.right && b.left < a.right;

/** Most columns have their counterpart, and none has two. */
function goesOn(before: Columns, columns: Columns): boolean {
  const counts = (some: Columns, others: Columns) =>
    some.map(column => others.filter(other => overlaps(column, other)).length);
  const [found, back] = [counts(columns, before), counts(before, columns)];
  const common = found.filter(count => count === 1).length;
  return common >= 2 && common * 2 > columns.length && [...found, ...back].every(count => count <= 1);
}

/** The pages before have the same list, and so the new columns too. */
function joinInto(shared: GridColumn[], columns: Columns): GridColumn[] {
  for (const column of columns) {
    const known = shared.find(known => overlaps(known, column));
    if (known) {
      known.left = Math.min(known.left, column.left);
      known.right = Math.max(known.right, column.right);
    } else shared.push({ ...column });
  }
  return shared.sort((a, b) => a.left - b.left);
}
