import type { TableRow } from '../structure/exportStructure';
import { plainParagraph, runRtf } from './rtfParagraphs';
import type { RtfTables } from './rtfTables';

const EDGES = ['t', 'l', 'b', 'r'].map(side => `\\clbrdr${side}\\brdrs\\brdrw10`).join('');

/** The width is that of the whole table, in twips. */
export function rtfRow(tables: RtfTables, { header, cells }: TableRow, columns: number, width: number): string {
  let covered = 0;
  const places = cells.map(({ span, shade }) => {
    covered += span;
    const background = shade ? `\\clcbpat${tables.color(shade)}` : '';
    return `${EDGES}${background}\\cellx${Math.round((width * covered) / columns)}`;
  });
  const texts = cells.map(({ runs, size, bold }) => {
    const text = runs.map(run => runRtf(tables, { ...run, bold: run.bold || bold }, size));
    return `${plainParagraph(size)}\\intbl ${text.join('')}\\cell`;
  });
  return `\\trowd\\trgaph108\\trleft0${header ? '\\trhdr' : ''}${places.join('')}\r\n${texts.join('')}\\row`;
}
