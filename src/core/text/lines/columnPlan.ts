export interface ColumnPlace {
  column: number;
  row: number;
}

/**
 * Where each line of a text in columns goes. `breaks` are the indexes of lines after which the user starts a new column;
 * the lines after the last one are balanced over the columns that are left.
 */
export function columnPlan(lineCount: number, breaks: readonly number[], columnCount: number): ColumnPlace[] {
  const columns = Math.max(1, Math.round(columnCount));
  const ends = [...new Set(breaks)].filter(index => index >= 0 && index < lineCount - 1).sort((a, b) => a - b);
  const filled = new Array<number>(columns).fill(0);
  const places: ColumnPlace[] = [];
  for (const [segment, end] of [...ends, lineCount - 1].entries()) {
    const first = Math.min(segment, columns - 1);
    const length = end + 1 - places.length;
    const left = segment === ends.length ? columns - first : 1;
    const perColumn = Math.max(1, Math.ceil(length / left));
    for (let index = 0; index < length; index++) {
      const column = first + Math.floor(index / perColumn);
      const row = filled[column] ?? 0;
      filled[column] = row + 1;
      places.push({ column, row });
    }
  }
  return places;
}
