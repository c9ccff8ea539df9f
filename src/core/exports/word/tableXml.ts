import { twips } from '../../officePackages/officeUnits';
import type { TableCell, TableItem, TableRow } from '../structure/exportStructure';
import { SINGLE } from '../structure/places/lineRoom';
import { directedPlaceXml, shadeXml } from './paragraphXml';
import { endXml, runsXml } from './runXml';
import type { WordFile } from './wordFile';

export function tableXml({ rows, widths, indent = 0, padding, borders }: TableItem, file: WordFile): string {
  const sides = widths.map(twips);
  const total = sides.reduce((sum, each) => sum + each, 0);
  const margin = (side: string) => `<w:${side} w:w="${twips(padding)}" w:type="dxa"/>`;
  return (
    `<w:tbl><w:tblPr>${borders ? '<w:tblStyle w:val="TableGrid"/>' : ''}<w:tblW w:w="${total}" w:type="dxa"/>` +
    `<w:tblInd w:w="${twips(indent)}" w:type="dxa"/>${borders === 'rows' ? ROWS_ONLY : ''}` +
    `<w:tblLayout w:type="fixed"/><w:tblCellMar>${margin('left')}${margin('right')}</w:tblCellMar></w:tblPr>` +
    `<w:tblGrid>${sides.map(side => `<w:gridCol w:w="${side}"/>`).join('')}</w:tblGrid>` +
    `${rows.map(row => rowXml(row, file, sides)).join('')}</w:tbl>`
  );
}

const noLines = (sides: readonly string[]) => sides.map(side => `<w:${side} w:val="nil"/>`).join('');
const ROWS_ONLY = `<w:tblBorders>${noLines(['left', 'right', 'insideV'])}</w:tblBorders>`;

/** A higher row goes on over the end of a page, in points. */
const WHOLE_ROW = 200;

function rowXml({ header, cells, height = 0 }: TableRow, file: WordFile, widths: readonly number[]) {
  let column = 0;
  // An empty cell is no higher than the text beside it.
  const least = Math.min(...cells.map(({ runs, size }) => (runs.length ? size : Infinity)));
  const inner = cells.map(cell => {
    const width = widths.slice(column, column + cell.span).reduce((sum, each) => sum + each, 0);
    column += cell.span;
    return cellXml(cell.runs.length || least === Infinity ? cell : { ...cell, size: least }, file, width);
  });
  return `<w:tr><w:trPr>${height < WHOLE_ROW ? '<w:cantSplit/>' : ''}${height ? `<w:trHeight w:val="${twips(height)}"/>` : ''}${header ? '<w:tblHeader/>' : ''}</w:trPr>${inner.join('')}</w:tr>`;
}

function cellXml(cell: TableCell, file: WordFile, width: number) {
  const { runs, size, span, down, shade, space, open } = cell;
  const normal = file.lookOf('Normal');
  const text = runsXml(runs, size, normal, file);
  const place =
    directedPlaceXml({ ...cell, runs }, file.spacingFor({ runs, pitch: cell.pitch ?? SINGLE })) +
    endXml(runs, size, normal);
  return (
    `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/>${span > 1 ? `<w:gridSpan w:val="${span}"/>` : ''}` +
    `${down ? `<w:vMerge${down === 'starts' ? ' w:val="restart"' : ''}/>` : ''}${open ? `<w:tcBorders>${noLines(open)}</w:tcBorders>` : ''}${shade ? shadeXml(shade) : ''}` +
    `${space === undefined ? '<w:vAlign w:val="center"/>' : ''}</w:tcPr><w:p>${place && `<w:pPr>${place}</w:pPr>`}${text}</w:p></w:tc>`
  );
}
