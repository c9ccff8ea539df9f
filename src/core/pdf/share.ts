import { asDict, entryAt, itemsAt, setEntry } from './objects';
import { type PDFDict, type PDFDocument, type PDFObject, type PDFPage, PDFRef } from './pdflib';

/**
 * A file as if its long lists held only what belongs to some of its pages. The stages of a build would take the rest out
 * again, but copying it takes nearly all the time where a file is made of each page.
 */
export class Share {
  readonly catalog: PDFDict;
  /** What stands in the place of objects of the file, which itself stays as it is. */
  readonly objects = new Map<PDFRef, PDFObject>();
  /** By these, an object belongs to other pages alone. */
  readonly rules: ((ref: PDFRef) => boolean)[] = [];
  /** The places that its bookmarks have among those of the file; none when they are the same. */
  readonly bookmarkRanks: number[] = [];
  /** Whether it leads to another page, by a name that the share has not. */
  leadsAway: (dest: PDFObject) => boolean = () => false;

  constructor(
    readonly doc: PDFDocument,
    readonly pages: ReadonlySet<PDFPage>,
  ) {
    this.catalog = doc.catalog.clone();
  }

  readonly isOthers = (ref: PDFRef) => this.rules.some(rule => rule(ref));

  /** The dictionary under the key, as a copy to change. */
  ownAt(holder: PDFDict, key: string): PDFDict | undefined {
    const entry = entryAt(holder, key);
    if (entry instanceof PDFRef) return this.own(entry);
    const copy = asDict(entry)?.clone();
    if (copy) setEntry(holder, key, copy);
    return copy;
  }

  own(ref: PDFRef): PDFDict | undefined {
    const copy = asDict(this.objects.get(ref)) ?? asDict(this.doc.context.lookup(ref))?.clone();
    if (copy) this.objects.set(ref, copy);
    return copy;
  }

  /** Leaves one of the others in a list, to tell that some are missing. */
  shorten(dict: PDFDict, key: string) {
    let hasOther = false;
    const items = itemsAt(dict, key).filter(entry => {
      if (!(entry instanceof PDFRef && this.isOthers(entry))) return true;
      const isFirst = !hasOther;
      hasOther = true;
      return isFirst;
    });
    if (hasOther) setEntry(dict, key, items);
  }
}

const owners = new WeakMap<PDFDocument, ReadonlyMap<PDFRef, readonly PDFPage[]>>();

/** The pages that have an annotation, and the page itself. Its document must not change any more. */
export function pagesByObject(doc: PDFDocument): ReadonlyMap<PDFRef, readonly PDFPage[]> {
  const known = owners.get(doc);
  if (known) return known;
  const found = new Map<PDFRef, PDFPage[]>();
  for (const page of doc.getPages()) {
    for (const ref of [page.ref, ...itemsAt(page.node, 'Annots')]) {
      if (!(ref instanceof PDFRef)) continue;
      const pages = found.get(ref);
      if (pages) pages.push(page);
      else found.set(ref, [page]);
    }
  }
  owners.set(doc, found);
  return found;
}
