import type { TableItem, TableRow } from '../structure/exportStructure';
import { alignmentRtf } from './paragraphRtf';
import { runsRtf } from './rtfRuns';
import type { RtfTables } from './rtfTables';

const BORDERS = ['t', 'l', 'b', 'r'].map(side => `\\clbrdr${side}\\brdrs\\brdrw10`).join('');

/** A line for each row. The width is that of the text, in twips. */
export function tableRtf(tables: RtfTables, { columns, rows, shares, bordered }: TableItem, width: number): string[] {
  let covered = 0;
  const edges = Array.from({ length: columns }, (_, column) => {
    covered += shares?.[column] ?? 1 / columns;
    return Math.round(width * covered);
  });
  return rows.map(row => rtfRow(tables, row, edges, bordered ? BORDERS : ''));
}

/** `edges` are the right ones of the columns. */
function rtfRow(tables: RtfTables, { header, cells }: TableRow, edges: readonly number[], borders: string): string {
  let column = 0;
  const places = cells.map(({ span, shade }) => {
    column += span;
    return `${borders}${shade ? `\\clcbpat${tables.color(shade)}` : ''}\\cellx${edges[column - 1] ?? edges.at(-1)}`;
  });
  const texts = cells.map(({ runs, size, bold, align }) => {
    const text = runsRtf(tables, bold ? runs.map(run => ({ ...run, bold })) : runs, size);
    return `${tables.paragraph(size)}\\intbl${alignmentRtf(align)} ${text}\\cell`;
  });
  return `\\trowd\\trgaph108\\trleft0\\trkeep${header ? '\\trhdr' : ''}${places.join('')}\r\n${texts.join('')}\\row`;
}
