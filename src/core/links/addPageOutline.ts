import { entryAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { hexText } from '../pdf/textString';
import { writeOutlineTree } from './outlineTree';

export interface PageEntry {
  title: string;
  /** From 0. */
  page: number;
}

/** A bookmark for each slide or sheet of a converted file. The same bytes when it has bookmarks, or none to get. */
export async function addPageOutline(bytes: Uint8Array, entries: readonly PageEntry[]): Promise<Uint8Array> {
  const doc = await openPdf(bytes);
  const nodes = entries.flatMap(({ title, page }) => {
    const ref = title.trim() && doc.getPages()[page]?.ref;
    return ref ? [{ dict: doc.context.obj({ Title: hexText(title.trim()), Dest: [ref, 'Fit'] }), open: false }] : [];
  });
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
