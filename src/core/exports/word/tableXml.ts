import type { TableCell, TableItem, TableRow } from '../structure/exportStructure';
import { shadeXml } from './paragraphXml';
import { runsXml } from './runXml';
import type { WordFile } from './wordFile';

/** `width` is that of the text, in twentieths of a point. */
export function tableXml({ columns, rows, shares, bordered }: TableItem, file: WordFile, width: number): string {
  const widths = Array.from({ length: columns }, (_, index) => Math.round((shares?.[index] ?? 1 / columns) * width));
  const total = widths.reduce((sum, each) => sum + each, 0);
  return (
    `<w:tbl><w:tblPr>${bordered ? '<w:tblStyle w:val="TableGrid"/>' : ''}<w:tblW w:w="${total}" w:type="dxa"/>` +
    '<w:tblLayout w:type="fixed"/></w:tblPr>' +
    `<w:tblGrid>${widths.map(each => `<w:gridCol w:w="${each}"/>`).join('')}</w:tblGrid>` +
    `${rows.map(row => rowXml(row, file, widths)).join('')}</w:tbl>`
  );
}

/** In text sizes: a higher row holds several lines, which begin a little below its top. */
const ONE_LINE = 2.2;
const CENTRED = '<w:vAlign w:val="center"/>';
const BELOW_TOP = '<w:tcMar><w:top w:w="50" w:type="dxa"/></w:tcMar>';

function rowXml({ header, cells, height = 0 }: TableRow, file: WordFile, widths: readonly number[]) {
  let column = 0;
  const inner = cells.map(cell => {
    const width = widths.slice(column, column + cell.span).reduce((sum, each) => sum + each, 0);
    column += cell.span;
    return cellXml(cell, file, width, height < ONE_LINE * cell.size);
  });
  return `<w:tr><w:trPr><w:cantSplit/>${height ? `<w:trHeight w:val="${Math.round(height * 20)}"/>` : ''}${header ? '<w:tblHeader/>' : ''}</w:trPr>${inner.join('')}</w:tr>`;
}

function cellXml(
  { runs, size, bold, span, down, align, shade }: TableCell,
  file: WordFile,
  width: number,
  isCentred: boolean,
) {
  const style = file.lookOf('Normal');
  const text = runsXml(bold ? runs.map(run => ({ ...run, bold })) : runs, size, style, file);
  const properties = align ? `<w:pPr><w:jc w:val="${align}"/></w:pPr>` : '';
  return (
    `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/>${span > 1 ? `<w:gridSpan w:val="${span}"/>` : ''}` +
    `${down ? `<w:vMerge${down === 'starts' ? ' w:val="restart"' : ''}/>` : ''}${shade ? shadeXml(shade) : ''}${isCentred ? CENTRED : BELOW_TOP}</w:tcPr><w:p>${properties}${text}</w:p></w:tc>`
  );
}
