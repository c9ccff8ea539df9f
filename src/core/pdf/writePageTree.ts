import { setEntries, setEntry } from './objects';
import { type PDFDict, type PDFDocument, PDFPageTree, type PDFRef } from './pdflib';

/** A reader finds a page without reading all before it. */
const KIDS_PER_NODE = 50;

/**
 * Gives the document its pages, sooner than the library does one by one. This comes before it is first asked for them,
 * which it then remembers.
 */
export function writePageTree({ catalog, context }: PDFDocument, pages: readonly PDFRef[]) {
  let level = pages.map(ref => ({ ref, count: 1 }));
  do {
    const kids = level;
    level = [];
    for (let first = 0; first < kids.length; first += KIDS_PER_NODE) {
      const group = kids.slice(first, first + KIDS_PER_NODE);
      const node = PDFPageTree.withContext(context);
      const parent = { ref: context.register(node), count: group.reduce((sum, kid) => sum + kid.count, 0) };
      setEntries(node, { Kids: group.map(kid => kid.ref), Count: parent.count });
      for (const { ref } of group) setEntry(context.lookup(ref) as PDFDict, 'Parent', parent.ref);
      level.push(parent);
    }
  } while (level.length > 1);
  setEntry(catalog, 'Pages', level[0]?.ref);
}
