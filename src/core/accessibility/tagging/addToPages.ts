import { itemsAt, nameAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { walkTags } from '../../structure/walkTags';
import { elementRefs, type Tag } from '../tags/locateTag';

interface NewElements {
  page: PDFRef;
  /** What is read before all that the page has. */
  first?: readonly PDFRef[];
  elements: readonly PDFRef[];
}

/** An element that is read at once, or whose parts all lie on one page. */
interface Row {
  parent: Tag;
  slot: number;
  /** From 0. */
  firstPage: number;
  lastPage: number;
}

/** Elements that only hold others: one may span all of a document. */
const GROUPS = new Set(['Document', 'Part', 'Art', 'Sect', 'Div']);

/** Puts new elements before and after those that their pages have, or after those of the pages before. */
export function addToPages(doc: PDFDocument, parent: Tag, news: readonly NewElements[]) {
  const numbers = new Map<PDFObject | undefined, number>(doc.getPages().map(({ ref }, number) => [ref, number]));
  const rows = rowsIn(parent, numbers);
  const added = new Map<Tag, Map<number, PDFRef[]>>();
  function add({ parent, slot }: Pick<Row, 'parent' | 'slot'>, elements: readonly PDFRef[]) {
    const slots = added.get(parent) ?? new Map<number, PDFRef[]>();
    added.set(parent, slots.set(slot, [...(slots.get(slot) ?? []), ...elements]));
  }
  for (const { page, first = [], elements } of news) {
    const number = numbers.get(page) ?? Infinity;
    const nearest = Math.max(-1, ...rows.flatMap(({ lastPage }) => (lastPage < number ? lastPage : [])));
    const last = rows.findLast(({ firstPage, lastPage }) => firstPage <= number && lastPage >= number) ??
      rows.findLast(({ lastPage }) => lastPage === nearest) ?? { parent, slot: -1 };
    const begins = rows.find(({ firstPage }) => firstPage === number);
    add(begins ? { ...begins, slot: begins.slot - 1 } : last, first);
    add(last, elements);
  }
  for (const [{ dict }, slots] of added) {
    const after = (slot: number) => slots.get(slot) ?? [];
    setEntry(dict, 'K', [...after(-1), ...itemsAt(dict, 'K').flatMap((kid, slot) => [kid, ...after(slot)])]);
  }
}

function rowsIn(parent: Tag, numbers: ReadonlyMap<PDFObject | undefined, number>): Row[] {
  return elementRefs(parent).flatMap(tag => {
    const pages = new Set<number>();
    for (const { page } of walkTags(tag.dict, tag.page)) pages.add(numbers.get(page) ?? -1);
    pages.delete(-1);
    if (!pages.size) return [];
    if (pages.size > 1 && GROUPS.has(nameAt(tag.dict, 'S') ?? '')) return rowsIn(tag, numbers);
    return { parent, slot: tag.slot, firstPage: Math.min(...pages), lastPage: Math.max(...pages) };
  });
}
