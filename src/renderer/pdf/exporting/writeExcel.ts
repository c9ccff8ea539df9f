import type { DocxPage, PdfWord } from '../../../core/exports/pages/exportPage';
import { insideGraphics } from '../../../core/exports/pages/graphicRegions';
import { fillWords, wordsInRect } from '../../../core/exports/pages/words';
import type { SpreadsheetOptions, WordDocument, WordPage } from '../../../core/exports/spreadsheet/planSheets';
import { unwrapCells } from '../../../core/exports/spreadsheet/unwrapCells';
import { pdfWordsToXlsx } from '../../../core/exports/spreadsheet/workbook';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import type { ExcelOptions } from './exportExcel';
import type { ExportSource } from './exportSource';
import type { LostText } from './lostText';
import { readPagesForExport, readWords } from './readPagesForExport';
import { sourceOf } from './sourceOf';

export async function writeExcel(
  source: ExportSource,
  { name = 'Document', others = [], zones, ...options }: ExcelOptions,
): Promise<{ bytes: Uint8Array; isEmpty: boolean; others: { name: string; lostText: LostText }[] }> {
  const documents: WordDocument[] = [{ name, pages: await wordPages(source, options, zones) }];
  const lacking: { name: string; lostText: LostText }[] = [];
  for (const { name, bytes } of others) {
    const other = sourceOf(new Blob([bytes as Uint8Array<ArrayBuffer>]), undefined, source.onProgress);
    documents.push({ name, pages: await wordPages(other, options) });
    if (other.lostText.size) lacking.push({ name, lostText: [...other.lostText] });
  }
  return {
    bytes: pdfWordsToXlsx(documents, options),
    isEmpty: documents.every(({ pages }) => pages.every(({ words }) => !words.length)),
    others: lacking,
  };
}

async function wordPages(source: ExportSource, options: SpreadsheetOptions, zones?: ExcelOptions['zones']) {
  const { images = false, graphics = false, fills = false } = options;
  const pages: WordPage[] = [];
  const read =
    images || fills
      ? readPagesForExport(source, { words: true, images, graphics: images && graphics, zones })
      : readWords(source, { zones });
  for await (const page of read) {
    const { width, rules, images, tables, shades, drawnTables } = page;
    const words = unwrapCells(wordsOutside(page), drawnTables);
    pages.push({
      ...{ width, rules, images },
      ...(tables && { tables }),
      words: fills ? fillWords(words, shades) : words,
    });
  }
  return pages;
}

/** The pictures of charts show their words already. */
const wordsOutside = ({ words = [], graphics }: DocxPage) =>
  graphics?.length ? words.filter(word => !insideGraphics(boxOf(word), graphics)) : words;

const boxOf = ({ x, y, width, height }: PdfWord): Rect => [x, y - 0.25 * height, x + width, y + 0.8 * height];

export async function writeAreaExcel(source: ExportSource, area: Rect): Promise<{ bytes: Uint8Array } | null> {
  for await (const page of readWords(source)) {
    const { words = [], matrix, drawnTables, width, rules } = page;
    const inside = unwrapCells(wordsInRect(words, matrix ? transformRect(matrix, area) : area), drawnTables);
    return inside.length
      ? { bytes: pdfWordsToXlsx([{ name: '', pages: [{ width, rules, words: inside }] }], { sheetPerPage: true }) }
      : null;
  }
  return null;
}
