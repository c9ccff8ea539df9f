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
export function pagesToRtf({ header, footer, pages }: ExportStructure, title: string): Uint8Array<ArrayBuffer> {
  const tables = new RtfTables();
  const numberOf = itemNumbers();
  const margins = marginGroup('header', header) + marginGroup('footer', footer);
  const body: Uint8Array[] = [];
  let section = '';
  for (const page of pages) {
    const opening = sectionStart(page);
    const isNew = opening !== section;
    const start = isNew ? `${section && '\\sect'}${opening}${margins}` : '\\page';
    section = opening;
    body.push(latin1Bytes(`\r\n${start}`), ...pageRtf(tables, page, numberOf));
  }
  if (!pages.length) body.push(latin1Bytes('\r\n\\pard\\plain\\par'));
  const [width, height] = pages[0] ? paperSize(pages[0]) : A4;
  return joinBytes([latin1Bytes(tables.head(title, width, height)), ...body, latin1Bytes('\r\n}')]);
}

const paperSize = ({ width, height }: StructuredPage) =>
  [Math.min(MAX_SIDE, twips(width)), Math.min(MAX_SIDE, twips(height))] as const;

function sectionStart(page: StructuredPage): string {
  const [width, height] = paperSize(page);
  return [
    `\\sectd\\sbkpage\\pgwsxn${width}\\pghsxn${height}`,
    width > height ? '\\lndscpsxn' : '',
    `\\marglsxn${MARGIN}\\margrsxn${MARGIN}\\margtsxn${MARGIN}\\margbsxn${MARGIN}`,
    page.columns > 1 ? `\\cols${page.columns}\\colsx${COLUMN_GAP}` : '',
  ].join('');
}

function* pageRtf(tables: RtfTables, page: StructuredPage, numberOf: (list: ElementId) => number) {
  const [paperWidth, paperHeight] = paperSize(page);
  const textWidth = Math.max(2000, paperWidth - 2 * MARGIN);
  const width = Math.round((textWidth - COLUMN_GAP * (page.columns - 1)) / page.columns);
  const height = Math.max(2000, paperHeight - 2 * MARGIN);
  const line = (rtf: string) => latin1Bytes(`\r\n${rtf}`);

  if (!page.items.length) yield line('\\pard\\plain\\par');
  if (page.items[0]?.kind === 'table') yield line(SMALL_GAP);
  for (const item of page.items) {
    if (item.kind === 'image') {
      yield line('');
      yield imageRtf(item.image, width, height);
    } else {
      yield line(itemRtf(item));
    }
  }

  function itemRtf(item: Exclude<PageItem, { kind: 'image' }>) {
    if (item.kind === 'text') return item.paragraphs.map(block => paragraphRtf(tables, block, numberOf)).join('\r\n');
    const { rows, columns } = item.table;
    return [...rows.map(row => rtfRow(tables, row, columns, width)), SMALL_GAP].join('\r\n');
  }
}

const marginGroup = (name: string, lines: readonly MarginLine[]) =>
  lines.length ? `\r\n{\\${name} ${lines.map(marginRtf).join('\r\n')}}` : '';

const FIELDS = { page: 'PAGE', pages: 'NUMPAGES' };

function marginRtf({ parts, size }: MarginLine): string {
  const text = parts.map(part =>
    typeof part === 'string' ? rtfEscape(part) : `{\\field{\\*\\fldinst ${FIELDS[part.field]}}{\\fldrslt 1}}`,
  );
  return `\\pard\\plain\\qc{\\f0\\fs${halfPoints(size)} ${text.join('')}}\\par`;
}
