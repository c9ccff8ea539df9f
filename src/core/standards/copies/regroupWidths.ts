import { asList, asNumber, dictOf, listAt, numberAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFRef } from '../../pdf/pdflib';

/** Half of what the strictest standard allows for in one list. */
const TOGETHER = 4096;

/** Widths that a font lists one by one come into few lists: PDF/A-1 doesn't allow for long ones. */
export function regroupWidths({ context }: PDFDocument, ref: PDFRef): boolean {
  const font = dictOf(context.lookup(ref));
  const items = listAt(font, 'W');
  if (!font || !items) return false;
  const widths: number[] = [];
  for (let at = 0; at < items.length; ) {
    const first = asNumber(items[at]);
    const list = asList(items[at + 1])?.map(asNumber);
    const last = list ? (first ?? 0) + list.length - 1 : asNumber(items[at + 1]);
    if (first === undefined || last === undefined || first < 0 || last > 65535) return false;
    for (let cid = first; cid <= last; cid++) {
      widths[cid] = (list ? list[cid - first] : asNumber(items[at + 2])) ?? 0;
    }
    at += list ? 2 : 3;
  }
  const usual = numberAt(font, 'DW') ?? 1000;
  const groups: (number | number[])[] = [];
  for (let first = 0; first < widths.length; first += TOGETHER) {
    const group = Array.from(widths.slice(first, first + TOGETHER), width => width ?? usual);
    if (group.some(width => width !== usual)) groups.push(first, group);
  }
  setEntry(font, 'W', groups);
  return true;
}
