import type { DrawnCell, DrawnTable } from './findDrawnTables';
import { type CellText, type Extent, joinColumns } from './joinColumns';

type Line = readonly CellText[];

/** A drawn table with the further columns that white space parts between two of its lines. */
export function withWhiteColumns(table: DrawnTable, linesIn: (cell: DrawnCell) => readonly Line[]): DrawnTable {
  const { xs, cells } = table;
  const inner = xs.slice(1).map((_, column) => {
    const inColumn = cells.filter(cell => cell.column === column && cell.span === 1);
    return whiteEdges(inColumn.flatMap(linesIn));
  });
  if (!inner.some(({ length }) => length)) return table;

  const firstOf = [0];
  for (const edges of inner) firstOf.push((firstOf.at(-1) ?? 0) + 1 + edges.length);
  const columns = firstOf.at(-1) ?? 0;
  return {
    ...table,
    xs: xs.flatMap((x, column) => [x, ...(inner[column] ?? [])]),
    cells: cells.flatMap(cell => {
      const [column, end] = [firstOf[cell.column] ?? 0, firstOf[cell.column + cell.span] ?? 0];
      const edges = inner[cell.column] ?? [];
      const isAcross = linesIn(cell).some(line =>
        line.some(({ left, right }) => edges.some(edge => left < edge && right > edge)),
      );
      if (cell.span > 1 || isAcross) return { ...cell, columns, column, span: end - column };
      return Array.from({ length: end - column }, (_, at) => ({ ...cell, columns, column: column + at }));
    }),
  };
}

/** Where most lines have several texts beside each other. */
function whiteEdges(lines: readonly Line[]): number[] {
  const several = lines.filter(({ length }) => length > 1);
  if (several.length < 2 || several.length < lines.length / 2) return [];
  const spans: Extent[] = [];
  for (const { left, right } of several.flat().toSorted((a, b) => a.left - b.left)) {
    const last = spans.at(-1);
    if (last && left < last.right) last.right = Math.max(last.right, right);
    else spans.push({ left, right });
  }
  const columns = joinColumns(spans, several);
  return columns.slice(1).map(({ left }, index) => ((columns[index]?.right ?? left) + left) / 2);
}
