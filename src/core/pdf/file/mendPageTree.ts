import { asDict, dictAt, entryAt, numberAt, objectAt, setEntry } from '../objects';
import {
  PDFArray,
  PDFCatalog,
  type PDFContext,
  type PDFDict,
  PDFNull,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from '../pdflib';
import type { Pause } from './readFile';

const KINDS = { Catalog: PDFCatalog, Pages: PDFPageTree, Page: PDFPageLeaf };

/** Of nodes above each other. The library's way down the tree takes the stack, which holds some 5000. */
const DEEPEST = 1000;

const standIns = new WeakSet<PDFDict>();

/** The file has lost this page: a blank one stands in for it. */
export const isStandIn = (page: PDFDict) => standIns.has(page);

/**
 * The library knows the catalogue, the pages and the nodes between them by their /Type, and silently passes over a page
 * that lacks it. Other readers go by the place in the tree, and so does the document after this. Gives the numbers of
 * pages and of entries that lead to nothing; nothing for a tree that can't be walked.
 */
export async function mendPageTree(
  context: PDFContext,
  searchesPages: boolean,
  pause: Pause,
): Promise<{ pages: number; missing: number } | undefined> {
  const root = retype(context, context.trailerInfo.Root, 'Catalog');
  if (root) setEntry(root.dict, 'Pages', treeOver(context, entryAt(root.dict, 'Pages'), searchesPages));
  const top = retype(context, entryAt(root?.dict, 'Pages'), 'Pages');
  if (!root || !top || top.ref === root.ref || !kidsOf(top.dict)) return undefined;
  context.trailerInfo.Root = root.ref;
  setEntry(root.dict, 'Pages', top.ref);

  let pages = 0;
  const holes: { kids: PDFArray; index: number; parent: PDFRef }[] = [];
  const nodes = new Map([[top.ref, { node: top.dict, depth: 1, resources: dictAt(top.dict, 'Resources') }]]);
  for (const [ref, { node, depth, resources }] of nodes) {
    if (depth > DEEPEST) return undefined;
    const kids = kidsOf(node) as PDFArray;
    for (const [index, entry] of kids.asArray().entries()) {
      const wait = pause();
      if (wait) await wait;
      const dict = asDict(context.lookup(entry));
      const isNode = dict instanceof PDFPageTree || (!(dict instanceof PDFPageLeaf) && kidsOf(dict));
      // The library would follow a ring for ever, and fail at a node that has no kids.
      const isHole = entry === root.ref || nodes.has(entry as PDFRef) || (isNode && !kidsOf(dict));
      const kid = isHole ? undefined : retype(context, entry, isNode ? 'Pages' : 'Page');
      if (!kid) {
        kids.set(index, PDFNull);
        holes.push({ kids, index, parent: ref });
        continue;
      }
      kids.set(index, kid.ref);
      if (!dictAt(kid.dict, 'Parent')) setEntry(kid.dict, 'Parent', ref);
      const own = resources || isNode ? dictAt(kid.dict, 'Resources') : undefined;
      if (own && resources) complete(own, resources);
      if (isNode) nodes.set(kid.ref, { node: kid.dict, depth: depth + 1, resources: own ?? resources });
      else pages++;
    }
  }
  // Where the file counts them as pages, they keep their places, or all later pages would have another index than shown.
  for (const { kids, index, parent } of pages < (numberAt(top.dict, 'Count') ?? 0) ? holes : []) {
    const standIn = PDFPageLeaf.withContextAndParent(context, parent);
    standIns.add(standIn);
    kids.set(index, context.register(standIn));
  }
  return { pages, missing: holes.length };
}

/** Who has resources inherits none; but what kinds these lack, such as fonts, other readers take from further up. */
function complete(own: PDFDict, inherited: PDFDict) {
  for (const [kind, resources] of inherited.entries()) if (!own.has(kind)) own.set(kind, resources);
}

/** Some files lead straight to their only page. In others the list is lost; for several pages, so is their order. */
function treeOver(context: PDFContext, entry: PDFObject | undefined, searchesPages: boolean) {
  const dict = asDict(context.lookup(entry));
  if (kidsOf(dict)) return entry;
  const isPage = dict instanceof PDFPageLeaf || entryAt(dict, 'Contents');
  const pages = isPage
    ? [entry]
    : (searchesPages ? context.enumerateIndirectObjects() : []).flatMap(([ref, object]) =>
        object instanceof PDFPageLeaf ? ref : [],
      );
  return pages.length === 1 ? context.register(context.obj({ Type: 'Pages', Kids: pages, Count: 1 })) : entry;
}

function kidsOf(node: PDFDict | undefined) {
  const kids = objectAt(node, 'Kids');
  return kids instanceof PDFArray ? kids : undefined;
}

function retype(context: PDFContext, entry: PDFObject | undefined, type: keyof typeof KINDS) {
  let dict = asDict(context.lookup(entry));
  if (!dict) return undefined;
  const ref = entry instanceof PDFRef ? entry : context.register(dict);
  if (!(dict instanceof KINDS[type])) {
    dict = KINDS[type].fromMapWithContext(dict.asMap(), context) as PDFDict;
    setEntry(dict, 'Type', type);
    context.assign(ref, dict);
  }
  return { ref, dict: dict as PDFDict };
}
