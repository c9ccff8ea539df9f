import { asDict, entryAt, itemsAt, nameAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { isElement, walkTags } from '../../structure/walkTags';
import { elementRefs, type Tag } from '../tags/locateTag';

interface NewElements {
  page: PDFRef;
  /** What is read before all that the page has. */
  first?: readonly PDFRef[];
  elements: readonly PDFRef[];
}

/** An element that is read at once, or whose parts all lie on one page. */
interface Row {
  tag: Tag;
  parent: Tag;
  slot: number;
  /** From 0. */
  firstPage: number;
  lastPage: number;
}

type PageNumbers = ReadonlyMap<PDFObject | undefined, number>;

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
    add(beginningOf(number, rows, numbers) ?? last, first);
    add(last, elements);
  }
  for (const [{ dict }, slots] of added) {
    const after = (slot: number) => slots.get(slot) ?? [];
    setEntry(dict, 'K', [...after(-1), ...itemsAt(dict, 'K').flatMap((kid, slot) => [kid, ...after(slot)])]);
  }
}

/** Before what is read first on a page, be it the rest of a paragraph. */
function beginningOf(
  number: number,
  rows: readonly Row[],
  numbers: PageNumbers,
): Pick<Row, 'parent' | 'slot'> | undefined {
  const row = rows.find(({ firstPage, lastPage }) => firstPage <= number && lastPage >= number);
  if (!row || row.firstPage === number) return row && { ...row, slot: row.slot - 1 };
  const kids = itemsAt(row.tag.dict, 'K').map(kid => pagesOf(kid, row.tag, numbers));
  return { parent: row.tag, slot: kids.findIndex(pages => pages.includes(number)) - 1 };
}

/** Those of marked content, and of elements with what is in them. */
function pagesOf(kid: PDFObject, { dict, page }: Pick<Tag, 'dict' | 'page'>, numbers: PageNumbers): number[] {
  const object = dict.context.lookup(kid);
  const tags = isElement(object) ? [...walkTags(object, page)] : [];
  const pages = isElement(object)
    ? tags.flatMap(({ element, page }) =>
        itemsAt(element, 'K').flatMap(kid =>
          isElement(element.context.lookup(kid)) ? [] : pagesOf(kid, { dict: element, page }, numbers),
        ),
      )
    : [numbers.get(entryAt(asDict(object), 'Pg') ?? page) ?? -1];
  return pages.filter(page => page >= 0);
}

function rowsIn(parent: Tag, numbers: PageNumbers): Row[] {
  return elementRefs(parent).flatMap(tag => {
    const pages = pagesOf(tag.ref, parent, numbers);
    const own = numbers.get(tag.page);
    if (!pages.length && own !== undefined) pages.push(own);
    if (!pages.length) return [];
    const [firstPage, lastPage] = [Math.min(...pages), Math.max(...pages)];
    if (firstPage < lastPage && GROUPS.has(nameAt(tag.dict, 'S') ?? '')) return rowsIn(tag, numbers);
    return { tag, parent, slot: tag.slot, firstPage, lastPage };
  });
}
