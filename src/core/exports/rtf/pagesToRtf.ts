import { joinBytes } from '../../../shared/joinBytes';
import { latin1Bytes } from '../../pdf/strings';
import type { ElementId } from '../pages/exportPage';
import type { ExportStructure, MarginLine, PageItem, StructuredPage } from '../structure/exportStructure';
import { itemNumbers } from '../structure/itemNumbers';
import { imageRtf } from './imageRtf';
import { paragraphRtf } from './rtfParagraphs';
import { rtfRow } from './rtfRow';
import { A4, MARGIN, RtfTables } from './rtfTables';
import { halfPoints, rtfEscape, twips } from './rtfText';

const COLUMN_GAP = 708;
/** Word knows no larger paper. */
const MAX_SIDE = 31680;

/** Keeps tables apart from each other and from breaks, which would end up in their last cell. */
const SMALL_GAP = '\\pard\\plain\\fs12\\par';

/** The whole document with its looks, for WordPerfect, Word and LibreOffice. */
export function pagesToRtf(
  { header, footer, firstPage, pages }: ExportStructure,
  title: string,
): Uint8Array<ArrayBuffer> {
  const tables = new RtfTables();
  const numberOf = itemNumbers();
  const margins = marginGroup('header', header) + marginGroup('footer', footer);
  const numbering = firstPage === 1 ? '' : `\\pgnrestart\\pgnstarts${firstPage}`;
  const body: Uint8Array[] = [];
  let section = '';
  for (const page of pages) {
    const opening = sectionStart(page);
    const isNew = opening !== section;
    const start = isNew ? `${section && '\\sect'}${opening}${section ? '' : numbering}${margins}` : '\\page';
    section = opening;
    body.push(lines(start), ...pageRtf(tables, page, numberOf));
  }
  if (!pages.length) body.push(lines('\\pard\\plain\\par'));
  const [width, height] = pages[0] ? paperSize(pages[0]) : A4;
  return joinBytes([latin1Bytes(tables.head(title, width, height)), ...body, lines('}')]);
}

const paperSize = ({ width, height }: StructuredPage) =>
  [Math.min(MAX_SIDE, twips(width)), Math.min(MAX_SIDE, twips(height))] as const;

/** Small pages have smaller ones, or no text would fit on them. */
const marginOf = (page: StructuredPage) => Math.min(MARGIN, Math.round(Math.min(...paperSize(page)) / 5));

function sectionStart(page: StructuredPage): string {
  const [width, height] = paperSize(page);
  const margin = marginOf(page);
  return [
    `\\sectd\\sbkpage\\pgwsxn${width}\\pghsxn${height}`,
    width > height ? '\\lndscpsxn' : '',
    `\\marglsxn${margin}\\margrsxn${margin}\\margtsxn${margin}\\margbsxn${margin}`,
    page.columns > 1 ? `\\cols${page.columns}\\colsx${COLUMN_GAP}` : '',
  ].join('');
}

function pageRtf(tables: RtfTables, page: StructuredPage, numberOf: (list: ElementId) => number): Uint8Array[] {
  const [paperWidth, paperHeight] = paperSize(page);
  const margins = 2 * marginOf(page);
  const width = Math.round((paperWidth - margins - COLUMN_GAP * (page.columns - 1)) / page.columns);

  const [first] = page.items;
  const start = first ? (first.kind === 'table' ? [lines(SMALL_GAP)] : []) : [lines('\\pard\\plain\\par')];
  const items = page.items.map(item => {
    if (item.kind === 'image') return imageRtf(item.image, width, paperHeight - margins);
    if (item.kind === 'text') return lines(...item.paragraphs.map(block => paragraphRtf(tables, block, numberOf)));
    const { rows, columns } = item.table;
    return lines(...rows.map(row => rtfRow(tables, row, columns, width)), SMALL_GAP);
  });
  return [...start, ...items];
}

const lines = (...rtf: string[]) => latin1Bytes(rtf.map(line => `\r\n${line}`).join(''));

const marginGroup = (name: string, lines: readonly MarginLine[]) =>
  lines.length ? `\r\n{\\${name} ${lines.map(marginRtf).join('\r\n')}}` : '';

const FIELDS = { page: 'PAGE', pages: 'NUMPAGES' };

function marginRtf({ parts, size }: MarginLine): string {
  const text = parts.map(part =>
    typeof part === 'string' ? rtfEscape(part) : `{\\field{\\*\\fldinst ${FIELDS[part.field]}}{\\fldrslt 1}}`,
  );
  return `\\pard\\plain\\qc{\\f0\\fs${halfPoints(size)} ${text.join('')}}\\par`;
}
