/*
 * Collects the looks of a workbook's cells and writes them as its stylesheet. For each look,
 * styleOf registers the font, fill and number format in lists of their own, then joins their
 * indices into one cell format, whose index it returns. These lists only grow, so an index once
 * given out stays true. The XML holds what was registered before toXml is called, so that call has
 * to follow the last styleOf.
 */
import { escapeXml } from '../../../shared/xml';
import { XML_HEADER } from '../../officePackages/officeXml';
import type { NumberFormat } from '../pages/parseNumber';
import { LINK_COLOR } from '../pages/windowsLook';
import { SPREADSHEET } from './namespaces';
import type { CellLook } from './pageCells';

/** Amounts keep their two decimals. */
export type CellFormat = NumberFormat | 'amount' | 'wholePercent' | 'date';

/**
 * The plain number has to stay first: it seeds cell format 0, the default that a cell without a
 * style index gets. Ids from 164 on are free for a file's own codes, so the id of the euro is also
 * the base for those in the list of codes.
 */
const FORMAT_IDS: Readonly<Record<CellFormat, number>> = {
  number: 0,
  percent: 10,
  euro: 164,
  amount: 4,
  wholePercent: 9,
  date: 14,
};
const EURO = '#,##0.00\\ "€"';
/** As Excel has them by their numbers. */
const FORMAT_CODES: Readonly<Record<CellFormat, string>> = {
  number: 'General',
  percent: '0.00%',
  euro: EURO,
  amount: '#,##0.00',
  wholePercent: '0%',
  date: 'dd/mm/yyyy',
};
/** Excel takes 512 in a file. */
const MOST_FONTS = 500;
/** Excel takes 200 in a file. */
const MOST_FORMATS = 200;

/** The looks of the cells of a workbook: each stands in it once, and cells tell its index. */
export function createStyleBook() {
  const fonts = indexed([fontXml({})]);
  // Spreadsheets reserve the first two fills for these patterns, so the first colour gets index 2,
  // and 0 means no fill.
  const fills = indexed(['none', 'gray125'].map(pattern => `<fill><patternFill patternType="${pattern}"/></fill>`));
  const formats = indexed(Object.values(FORMAT_IDS).map(id => formatXml(id, 0, 0)));
  const codes = indexed([EURO]);
  /** The currency and the note of an amount are seen beside it, and the cell can still be added up. */
  function idOf(format: CellFormat, before: string, after: string) {
    const [first, last] = [before, after].map(text => text && `"${text}"`);
    const code = `${first}${FORMAT_CODES[format]}${last}`;
    // Without texts around the number, only the euro is found here, at index 0, and other formats
    // keep their built-in ids. An amount with "CHF " before it adds a code: as the first one added
    // it has index 1 and so id 165. Once the list is full, a new code falls back to the id of its
    // plain format, and its texts are not shown.
    const index = (before || after) && codes.size < MOST_FORMATS ? codes.add(code) : codes.find(code);
    return index === undefined ? FORMAT_IDS[format] : FORMAT_IDS.euro + index;
  }

  return {
    styleOf(
      format: CellFormat,
      { color, bold, link, fill }: CellLook = {},
      wraps = false,
      before = '',
      after = '',
    ): number {
      const font = fontXml({ color: color ?? (link && LINK_COLOR), bold, link });
      // At the limit a known font is still found, but a new one becomes font 0 and loses its
      // colour, bold and underline.
      const fontId = fonts.size < MOST_FONTS ? fonts.add(font) : (fonts.find(font) ?? 0);
      return formats.add(formatXml(idOf(format, before, after), fontId, fill ? fills.add(fillXml(fill)) : 0, wraps));
    },
    toXml: () =>
      `${XML_HEADER}<styleSheet xmlns="${SPREADSHEET}">` +
      `<numFmts count="${codes.size}">${codes.toXml(codeXml)}</numFmts>` +
      `<fonts count="${fonts.size}">${fonts.toXml()}</fonts>` +
      `<fills count="${fills.size}">${fills.toXml()}</fills>` +
      '<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>' +
      '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>' +
      `<cellXfs count="${formats.size}">${formats.toXml()}</cellXfs>` +
      '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>',
  };
}

export type StyleBook = ReturnType<typeof createStyleBook>;

/** Each text once. */
function indexed(first: readonly string[]) {
  const indices = new Map(first.map((xml, index) => [xml, index]));
  return {
    get size() {
      return indices.size;
    },
    find: (xml: string) => indices.get(xml),
    add(xml: string): number {
      // Setting a known key again keeps its place in the Map, so the order of the keys stays that
      // of the indices, on which toXml relies.
      const index = indices.get(xml) ?? indices.size;
      indices.set(xml, index);
      return index;
    },
    toXml: (write = (text: string, _index: number) => text) => Array.from(indices.keys(), write).join(''),
  };
}

const codeXml = (code: string, index: number) =>
  `<numFmt numFmtId="${FORMAT_IDS.euro + index}" formatCode="${escapeXml(code)}"/>`;

const fontXml = ({ color, bold, link }: CellLook) =>
  `<font>${bold ? '<b/>' : ''}${link ? '<u/>' : ''}<sz val="11"/>${color ? `<color rgb="FF${color}"/>` : ''}` +
  '<name val="Calibri"/><family val="2"/></font>';

const fillXml = (color: string) =>
  `<fill><patternFill patternType="solid"><fgColor rgb="FF${color}"/><bgColor indexed="64"/></patternFill></fill>`;

const formatXml = (format: number, font: number, fill: number, wraps = false) =>
  `<xf numFmtId="${format}" fontId="${font}" fillId="${fill}" borderId="0" xfId="0"` +
  `${format ? ' applyNumberFormat="1"' : ''}${font ? ' applyFont="1"' : ''}${fill ? ' applyFill="1"' : ''}` +
  (wraps ? ' applyAlignment="1"><alignment vertical="top" wrapText="1"/></xf>' : '/>');
