import { twips } from '../../officePackages/officeUnits';
import { ALL_SIDES, type CellSide, type TableItem, type TableRow } from '../structure/exportStructure';
import { SINGLE } from '../structure/places/lineRoom';
import { placeRtf } from './paragraphRtf';
import { runsRtf } from './rtfRuns';
import type { RtfTables } from './rtfTables';

const border = (side: CellSide) => `\\clbrdr${side.charAt(0)}\\brdrs\\brdrw10`;
const BORDERS = { all: ALL_SIDES, rows: ['top', 'bottom'] } as const;

/** A line for each row. */
export function tableRtf(tables: RtfTables, { rows, widths, indent = 0, padding, borders }: TableItem): string[] {
  let covered = indent;
  const edges = widths.map(width => {
    covered += width;
    return twips(covered);
  });
  const sides = ['l', 'r'].map(side => `\\trpadd${side}${twips(padding)}\\trpaddf${side}3`).join('');
  const start = `\\trowd\\trgaph${twips(padding)}\\trleft${twips(indent)}${sides}\\trkeep`;
  return rows.map(row => rtfRow(tables, row, { edges, start, borders: borders ? BORDERS[borders] : [] }));
}

const MERGED = { starts: '\\clvmgf', goesOn: '\\clvmrg' };

interface RowPlace {
  /** The right ones of the columns. */
  edges: readonly number[];
  start: string;
  borders: readonly CellSide[];
}

function rtfRow(tables: RtfTables, { header, height, cells }: TableRow, { edges, start, borders }: RowPlace): string {
  let column = 0;
  const places = cells.map(({ span, down, shade, space, open = [] }) => {
    column += span;
    const middle = space === undefined ? '\\clvertalc' : '';
    const merged = down ? MERGED[down] : '';
    const lines = borders.filter(side => !open.includes(side)).map(border);
    return `${merged}${middle}${lines.join('')}${shade ? `\\clcbpat${tables.color(shade)}` : ''}\\cellx${edges[column - 1] ?? edges.at(-1)}`;
  });
  const texts = cells.map(cell => {
    const start = tables.paragraph({ ...cell, pitch: cell.pitch ?? SINGLE });
    return `${start}\\intbl${placeRtf(cell)} ${runsRtf(tables, cell.runs, cell.size)}\\cell`;
  });
  const high = height ? `\\trrh${twips(height)}` : '';
  return `${start}${high}${header ? '\\trhdr' : ''}${places.join('')}\r\n${texts.join('')}\\row`;
}
