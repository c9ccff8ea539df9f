import { t } from '../i18n';
import { asDict, objectAt } from './objects';
import {
  PDFArray,
  PDFCatalog,
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  PDFName,
  type PDFObject,
  PDFPageLeaf,
  PDFPageTree,
  PDFRef,
} from './pdflib';

const KINDS = { Catalog: PDFCatalog, Pages: PDFPageTree, Page: PDFPageLeaf };

/**
 * The library knows the catalogue, the pages and the nodes between them by their /Type, and silently passes over a page
 * that lacks it. Other readers go by the place in the tree, and so does the document after this.
 */
export function mendPageTree(doc: PDFDocument) {
  const { context } = doc;
  const catalog = retype(context, context.trailerInfo.Root, 'Catalog');
  const top = retype(context, catalog?.get(PDFName.of('Pages')), 'Pages');
  if (!top || !kidsOf(top)) throw damaged();
  Object.assign(doc, { catalog });

  const nodes = new Set([top]);
  for (const node of nodes) {
    for (const entry of kidsOf(node)?.asArray() ?? []) {
      const kid = asDict(context.lookup(entry));
      const isNode = kid instanceof PDFPageTree || (!(kid instanceof PDFPageLeaf) && kidsOf(kid));
      const mended = retype(context, entry, isNode ? 'Pages' : 'Page');
      if (!mended || !isNode) continue;
      // The library would follow a ring for ever.
      if (nodes.has(mended) || !kidsOf(mended)) throw damaged();
      nodes.add(mended);
    }
  }
}

const damaged = () => new Error(t('Le document est endommagé : la liste de ses pages est illisible.'));

function kidsOf(node: PDFDict | undefined) {
  const kids = objectAt(node, 'Kids');
  return kids instanceof PDFArray ? kids : undefined;
}

function retype(context: PDFContext, entry: PDFObject | undefined, type: keyof typeof KINDS): PDFDict | undefined {
  const dict = asDict(context.lookup(entry));
  if (!dict || !(entry instanceof PDFRef) || dict instanceof KINDS[type]) return dict;
  const retyped = KINDS[type].fromMapWithContext(dict.asMap().set(PDFName.Type, PDFName.of(type)), context);
  context.assign(entry, retyped);
  return retyped;
}
