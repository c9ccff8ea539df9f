// Which bookmarks and named destinations belong to some pages of a file.
import type { DocumentExtras } from '../document/extras';
import { dictAt, entryAt, setEntry } from '../pdf/objects';
import { type PDFDocument, PDFName, type PDFObject, PDFRef } from '../pdf/pdflib';
import type { Share } from '../pdf/share';
import { destOf, resolverOf, type StoredDestination } from './destinations';
import { type OutlineNode, outlineNodes, writeOutlineTree } from './outlineTree';

/** Sorted by page once for a file: a manual has tens of thousands. */
export function shareLinks(doc: PDFDocument) {
  const resolver = resolverOf(doc);
  const nodes = outlineNodes(doc);
  const ranks = new Map(nodes.map((node, rank) => [node, rank]));
  const areNumbered = nodes.every(node => node.ref);
  const parents = new Set(nodes.map(node => node.parent));
  const bookmarksOf = byPage(doc, nodes, ({ dict }) =>
    // What is chained to a jump stays when its page is left out.
    entryAt(dictAt(dict, 'A'), 'Next') ? undefined : resolver.pageIndexOf(destOf(dict)),
  );
  const namesOf = byPage(doc, resolver.named.all, ({ value }) => resolver.pageIndexOf(value));
  const isHeading = (node: OutlineNode) => parents.has(node) && !entryAt(node.dict, 'Dest') && !entryAt(node.dict, 'A');

  return (share: Share, pageIndexes: readonly number[], { outline, destinations }: Partial<DocumentExtras> = {}) => {
    const bookmarks = new Set<OutlineNode>();
    for (const own of bookmarksOf(pageIndexes)) {
      // A bookmark that the user has changed may need its original, whatever is left below that.
      if (!outline && isHeading(own)) continue;
      for (let node: OutlineNode | undefined = own; node && !bookmarks.has(node); node = node.parent)
        bookmarks.add(node);
    }
    if (bookmarks.size < nodes.length && areNumbered) shareOutline(share, bookmarks, ranks);

    // The user may have led a name to one of the pages.
    const edited = destinations?.flatMap(({ name, readAs = name }) => resolver.named.named(readAs) ?? []) ?? [];
    shareNames(share, [...new Set([...namesOf(pageIndexes), ...edited])]);
    share.leadsAway = dest => !!resolver.named.explicit(dest);
  };
}

/** Gives the items of all pages, and those of the pages wanted. A file may list a page twice. */
function byPage<Item>(doc: PDFDocument, items: readonly Item[], pageOf: (item: Item) => number | undefined) {
  const ofAll: Item[] = [];
  const pages = new Map<PDFRef, Item[]>();
  const refAt = (pageIndex = -1) => doc.getPages()[pageIndex]?.ref;
  for (const item of items) {
    const page = refAt(pageOf(item));
    const list = page ? (pages.get(page) ?? []) : ofAll;
    if (page) pages.set(page, list);
    list.push(item);
  }
  return (pageIndexes: readonly number[]) => {
    const wanted = new Set(pageIndexes.map(refAt));
    return [...ofAll, ...[...wanted].flatMap(page => (page && pages.get(page)) ?? [])];
  };
}

function shareOutline(share: Share, kept: Iterable<OutlineNode>, ranks: ReadonlyMap<OutlineNode, number>) {
  const head = entryAt(share.catalog, 'Outlines');
  if (!(head instanceof PDFRef)) return;
  const copies = new Map<OutlineNode | undefined, OutlineNode>();
  const rankOf = (node: OutlineNode) => ranks.get(node) as number;
  for (const node of [...kept].sort((a, b) => rankOf(a) - rankOf(b))) {
    copies.set(node, { ...node, dict: node.dict.clone(), parent: copies.get(node.parent) });
    share.bookmarkRanks.push(rankOf(node));
  }
  for (const { ref, dict } of copies.values()) share.objects.set(ref as PDFRef, dict);
  share.objects.set(
    head,
    writeOutlineTree({ catalog: share.catalog, context: share.doc.context }, [...copies.values()], head),
  );
}

function shareNames(share: Share, names: readonly StoredDestination[]) {
  const { context } = share.doc;
  const older = names.filter(({ key }) => key instanceof PDFName);
  const pairs = names.filter(({ key }) => !(key instanceof PDFName)).flatMap(({ key, value }) => [key, value]);
  const dict = context.obj({});
  for (const { key, value } of older) dict.set(key as PDFName, value);
  setEntry(share.catalog, 'Dests', older.length ? dict : undefined);
  const trees = share.ownAt(share.catalog, 'Names');
  if (trees) setEntry(trees, 'Dests', pairs.length ? { Names: pairs as PDFObject[] } : undefined);
}
