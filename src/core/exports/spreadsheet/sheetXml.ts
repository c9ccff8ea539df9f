import { escapeXml } from '../../../shared/xml';
import { asciiUrl } from '../../document/addresses';
import { NAMESPACES, type Relationship, XML_HEADER } from '../../officePackages/officeXml';
import { parseNumber, type SheetNumber } from '../pages/parseNumber';
import { SPREADSHEET } from './namespaces';
import { cellText, type SheetRow } from './pageCells';
import type { SheetEdges } from './sheetEdges';
import type { CellFormat, StyleBook } from './styleBook';

/** Excel repairs a workbook that has more. */
const [LONGEST_TEXT, LONGEST_ADDRESS, MOST_LINKS] = [32_767, 2_079, 65_530];
/** In letters. */
const [NARROWEST, WIDEST] = [8, 80];

/** A sheet and the addresses that its links refer to, in their order. A drawing's relationship follows them. */
export function sheetXml(
  rows: readonly SheetRow[],
  { styles, edges, hasDrawing }: { styles: StyleBook; edges: SheetEdges; hasDrawing: boolean },
): { xml: string; links: Relationship[] } {
  const widths: number[] = [];
  const places: string[] = [];
  const links: Relationship[] = [];

  const untold = untoldColumns(rows);
  const isTable = rows.some(row => row.length > 1);
  /** A text alone in its row runs on over the empty cells beside it, and needs no width. */
  const needsWidth = (row: SheetRow) => !isTable || row.filter(cellText).length > 1;

  function cellXml(cells: SheetRow, column: number, row: number, isWide: boolean) {
    const cell = cells[column];
    const text = cellText(cell).slice(0, LONGEST_TEXT);
    if (!text) return '';
    const place = `${columnName(column)}${row}`;
    const look = typeof cell === 'object' ? cell : undefined;
    if (look?.link && links.length < MOST_LINKS) {
      const target = asciiUrl(look.link);
      if (target.length <= LONGEST_ADDRESS) {
        places.push(place);
        links.push({ type: 'hyperlink', target, isExternal: true });
      }
    }
    const isUntold = untold.has(column) && SHORT_DATE.test(text.trim());
    const date = look?.decimal !== '.' && !isUntold ? dateNumber(text) : undefined;
    const number: (Omit<SheetNumber, 'format'> & { format: CellFormat }) | null = date
      ? { value: date, format: 'date' }
      : look?.isText
        ? null
        : parseNumber(text, look?.decimal);
    if (number || isWide) widths[column] = Math.max(widths[column] ?? 0, Math.min(text.length, WIDEST));
    // The next cell would hide its end.
    const wraps = text.length > WIDEST && !!cellText(cells[column + 1]);
    const { before = '', after = '', note = '' } = number ?? {};
    const style = styles.styleOf(number ? formatOf(number.format, text) : 'number', look, wraps, before, after + note);
    const start = `<c r="${place}"${style ? ` s="${style}"` : ''}`;
    return number
      ? `${start}><v>${number.value}</v></c>`
      : `${start} t="inlineStr"><is><t xml:space="preserve">${sheetText(text)}</t></is></c>`;
  }

  const data = rows.map((row, index) => {
    const isWide = needsWidth(row);
    const cells = Array.from(row, (_, column) => cellXml(row, column, index + 1, isWide));
    return `<row r="${index + 1}">${cells.join('')}</row>`;
  });
  return {
    links,
    xml: [
      `${XML_HEADER}<worksheet xmlns="${SPREADSHEET}" xmlns:r="${NAMESPACES.relationships}">`,
      widths.length ? `<cols>${Array.from(widths, columnXml).join('')}</cols>` : '',
      `<sheetData>${data.join('')}</sheetData>`,
      places.length
        ? `<hyperlinks>${places.map((place, index) => `<hyperlink ref="${place}" r:id="rId${index + 1}"/>`).join('')}</hyperlinks>`
        : '',
      edgesXml(edges),
      hasDrawing ? `<drawing r:id="rId${links.length + 1}"/>` : '',
      '</worksheet>',
    ].join(''),
  };
}

function formatOf(format: CellFormat, text: string): CellFormat {
  if (format === 'percent' && !/[.,]/.test(text)) return 'wholePercent';
  return format === 'number' && /[.,]\d\d\D*$/.test(text) ? 'amount' : format;
}

/** "02.01.05" is a code. */
const DATE = /^(?:(\d\d?)([/.])(\d\d?)\2(\d{4})|(\d\d)\/(\d\d)\/(\d\d))$/;
const SHORT_DATE = /^\d\d\/\d\d\/\d\d$/;
/** After it, nothing tells the century of two digits: a loan ends in 2035, a pensioner was born in 1935. */
const LAST_YEAR = 29;
const DAY_MS = 86_400_000;

/** The days that spreadsheets count for a date, so that rows can be sorted by it. They count wrongly before March 1900. */
function dateNumber(text: string): number | undefined {
  const found = DATE.exec(text.trim());
  const short = found?.[7];
  if (Number(short) > LAST_YEAR) return undefined;
  const [day, month, year] = short
    ? [Number(found[5]), Number(found[6]), 2000 + Number(short)]
    : [Number(found?.[1]), Number(found?.[3]), Number(found?.[4])];
  const date = new Date(Date.UTC(year, month - 1, day));
  const isThere = year > 1900 && date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return isThere ? (date.getTime() - Date.UTC(1899, 11, 30)) / DAY_MS : undefined;
}

/** Those with a short date that can't be told, where the others stay texts too: "03/11/28" may be a day of birth. */
function untoldColumns(rows: readonly SheetRow[]): Set<number> {
  const columns = new Set<number>();
  for (const row of rows) {
    row.forEach((cell, column) => {
      const text = cellText(cell).trim();
      if (SHORT_DATE.test(text) && !dateNumber(text)) columns.add(column);
    });
  }
  return columns;
}

/** What looks like an escape of the format, such as "_x0041_", would become the letter. */
const sheetText = (text: string) => escapeXml(text.replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_'));

function columnXml(letters: number | undefined, index: number) {
  const width = Math.max(NARROWEST, Math.round(((letters ?? 0) * 1.1 + 2) * 10) / 10);
  return `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`;
}

function edgesXml({ header, footer }: SheetEdges) {
  if (!header && !footer) return '';
  return `<headerFooter>${header ? `<oddHeader>${sheetText(header)}</oddHeader>` : ''}${
    footer ? `<oddFooter>${sheetText(footer)}</oddFooter>` : ''
  }</headerFooter>`;
}

/** A, B, …, Z, AA, … */
const columnName = (index: number): string =>
  (index < 26 ? '' : columnName(Math.floor(index / 26) - 1)) + String.fromCharCode(65 + (index % 26));
