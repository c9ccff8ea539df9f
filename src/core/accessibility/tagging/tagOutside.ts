import type { PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import { structureKind } from '../../structure/readStructure';
import { ensureRoot, onlyDocument } from '../tags/locateTag';
import { structuredObjects } from '../tags/tagAnnotations';
import { addToPages } from './addToPages';
import { annotationElements } from './annotationElements';
import { linkTexts } from './linkDescription';
import { growingTree, PageElements } from './pageElements';

/** Takes the links, fields and comments into the tree of another program that it leaves out, such as the links of footnotes. */
export function tagOutside(doc: PDFDocument) {
  if (structureKind(doc) !== 'other') return;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const tree = growingTree(doc.context, parent.ref);
  const linkText = linkTexts(doc);
  const elementOf = new Map<PDFObject | undefined, PDFRef | undefined>(
    Array.from(structuredObjects(doc), object => [object, undefined]),
  );
  const added = doc.getPages().flatMap(page => {
    const tagged = annotationElements(new PageElements(tree, page.ref, []), page, linkText, elementOf);
    return tagged.length ? [{ page: page.ref, elements: tagged.flatMap(one => (one.isPart ? [] : one.element)) }] : [];
  });
  if (!added.length) return;
  addToPages(doc, parent, added);
  finishStructure(doc);
}
