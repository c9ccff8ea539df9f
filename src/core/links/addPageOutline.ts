import { entryAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { hexText } from '../pdf/textString';
import { type OutlineNode, writeOutlineTree } from './outlineTree';

export interface PageEntry {
  title: string;
  /** From 0. */
  page: number;
  /** From 1: it lies under the last one before it that has a lower level. */
  level?: number;
}

/** For `writeOutlineTree`. Each shows its whole page. One without a title, or beyond the last page, is left out. */
export function pageOutline(doc: PDFDocument, entries: readonly PageEntry[]): OutlineNode[] {
  const line: { node: OutlineNode; level: number }[] = [];
  return entries.flatMap(({ title, page, level = 1 }) => {
    const ref = title.trim() && doc.getPages()[page]?.ref;
    if (!ref) return [];
    while ((line.at(-1)?.level ?? 0) >= level) line.pop();
    const dict = doc.context.obj({ Title: hexText(title.trim()), Dest: [ref, 'Fit'] });
    const node = { dict, parent: line.at(-1)?.node, open: level === 1 };
    line.push({ node, level });
    return [node];
  });
}

/**
 * A bookmark for each slide or sheet of a converted file. The same bytes when it has bookmarks or none to get, or other
 * than `pages`: they would lead to wrong ones.
 */
export async function addPageOutline(
  bytes: Uint8Array,
  entries: readonly PageEntry[],
  pages: number,
): Promise<Uint8Array> {
  const doc = await openPdf(bytes);
  if (pages !== doc.getPageCount()) return bytes;
  const nodes = pageOutline(doc, entries);
  if (nodes.length === 0 || entryAt(doc.catalog, 'Outlines')) return bytes;
  writeOutlineTree(doc, nodes);
  return savePdf(doc);
}

/** Where each sheet of a workbook begins that has pages. */
export function sheetEntries(sheets: readonly { name: string; pages: number }[]): PageEntry[] {
  const entries: PageEntry[] = [];
  let page = 0;
  for (const { name, pages } of sheets.filter(sheet => sheet.pages > 0)) {
    entries.push({ title: name, page });
    page += pages;
  }
  return entries;
}
