import { asDict, asRef, deleteEntries, entryAt, itemsAt } from '../pdf/objects';
import type { PDFDocument, PDFObject, PDFRef } from '../pdf/pdflib';
import { pagesByObject, type Share } from '../pdf/share';
import { structureRoot } from './mergeStructure';

/** Which elements of the structure tree hold content of some pages of a file. */
export function shareStructure(doc: PDFDocument) {
  const { context } = doc;
  const owners = pagesByObject(doc);
  const parents = new Map<PDFRef, PDFRef | undefined>();
  /** The elements that have content anywhere. One without stays wherever its parent does. */
  const filled = new Set<PDFRef>();
  const byPage = new Map<PDFObject | undefined, Set<PDFRef>>();

  interface Waiting {
    entry: PDFObject;
    parent?: PDFRef;
    page?: PDFObject;
  }
  const waiting: Waiting[] = itemsAt(structureRoot(doc), 'K').map(entry => ({ entry }));
  const walked = new Set<unknown>();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { entry, parent } = next;
    const dict = asDict(context.lookup(entry));
    const page = entryAt(dict, 'Pg') ?? next.page;
    const isElement = !!entryAt(dict, 'S');
    const kids = isElement ? itemsAt(dict, 'K') : [];
    const ref = isElement ? (asRef(entry) ?? parent) : parent;
    if (isElement) {
      if (walked.has(dict)) continue;
      walked.add(dict);
      if (ref !== parent && ref) parents.set(ref, parent);
      for (const kid of kids) waiting.push({ entry: kid, parent: ref, page });
    }
    // An annotation may lie on other pages than its tag says.
    const object = isElement ? undefined : asRef(entryAt(dict, 'Obj'));
    const lying = (object && owners.get(object)?.map(each => each.ref)) ?? [];
    const holders = [...lying, ...(page ? [page] : [])];
    if (kids.length || !ref || !holders.length) continue;
    for (const holder of holders) byPage.set(holder, (byPage.get(holder) ?? new Set()).add(ref));
    for (let above: PDFRef | undefined = ref; above && !filled.has(above); above = parents.get(above))
      filled.add(above);
  }

  return (share: Share) => {
    // The list of parents is made anew, and leads to all elements.
    const root = share.ownAt(share.catalog, 'StructTreeRoot');
    if (!root) return;
    deleteEntries(root, 'ParentTree', 'IDTree');
    const kept = new Set<PDFRef>();
    for (const page of share.pages) {
      for (const start of byPage.get(page.ref) ?? []) {
        for (let ref: PDFRef | undefined = start; ref && !kept.has(ref); ref = parents.get(ref)) kept.add(ref);
      }
    }
    share.rules.push(ref => filled.has(ref) && !kept.has(ref));
    share.shorten(root, 'K');
    for (const ref of kept) {
      const element = share.own(ref);
      if (element) share.shorten(element, 'K');
    }
  };
}
