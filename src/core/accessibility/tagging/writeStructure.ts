import { tabByStructure } from '../../forms/writing/tabByStructure';
import { dictOf, pdfName, setEntries, setEntry } from '../../pdf/objects';
import {
  PDFArray,
  type PDFDict,
  type PDFDocument,
  PDFNull,
  PDFNumber,
  type PDFObject,
  type PDFRef,
} from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { writeNameTree } from '../../pdf/trees';
import { AUTO_TAG_KEY, FIGURES_KEY, LAYOUT_KEY } from '../../structure/ownKeys';
import { annotationElements } from './annotationElements';
import type { AutoTagOptions, AutoTagReport } from './autoTag';
import { contentElements } from './contentElements';
import { textSizes } from './groupBlocks';
import { linkTexts } from './linkDescription';
import type { MarkedDocument } from './markedItem';
import { type GrowingTree, growingTree, PageElements } from './pageElements';
import { removeStructure } from './removeStructure';

/** Makes the structure tree of marked content and of the annotations, in place of the one that the document has. */
export function writeStructure(doc: PDFDocument, marked: MarkedDocument, options: AutoTagOptions): AutoTagReport {
  removeStructure(doc);
  const { context, catalog } = doc;
  const root = context.obj({ Type: 'StructTreeRoot', [AUTO_TAG_KEY]: true, [LAYOUT_KEY]: options.layout || undefined });
  const rootRef = context.register(root);
  const tree = growingTree(context, context.nextRef());
  tree.report.unreadablePages = marked.pages.filter(({ isUnreadable }) => isUnreadable).length;
  const sizes = textSizes(marked.pages.flatMap(({ items }) => items));
  const linkText = linkTexts(doc);
  /** The parent tree: numbers, each with what owns the content or the annotation that has it. */
  const owned = PDFArray.withContext(context);
  const enter = (holder: PDFDict | undefined, key: 'StructParents' | 'StructParent', owner: PDFObject) => {
    const number = PDFNumber.of(owned.size() / 2);
    holder?.set(pdfName(key), number);
    owned.push(number);
    owned.push(owner);
  };

  const forms = marked.forms.map(ref => ({ ref, owners: PDFArray.withContext(context) }));
  for (const { ref, owners } of forms) enter(dictOf(context.lookup(ref)), 'StructParents', owners);
  const kids = PDFArray.withContext(context);
  const elementOf = new Map<PDFObject | undefined, PDFRef | undefined>();
  for (const content of marked.pages) {
    const { page } = content;
    const elements = new PageElements(tree, page.ref, content.altTexts);
    for (const picture of content.decorative) elements.decoration(picture);
    for (const element of contentElements(elements, content, sizes)) kids.push(element);
    enter(page.node, 'StructParents', context.obj(ownersIn(tree, page.ref)));
    tabByStructure(page);
    for (const { dict, element, isPart } of annotationElements(elements, page, linkText, elementOf)) {
      enter(dict, 'StructParent', element);
      if (!isPart) kids.push(element);
    }
  }
  for (const { ref, owners } of forms) for (const owner of ownersIn(tree, ref)) owners.push(owner);

  context.assign(tree.top, context.obj({ Type: 'StructElem', S: 'Document', P: rootRef, K: kids }));
  setEntries(root, {
    K: tree.top,
    // An object of its own: who opens the file needs the root, and not this.
    ParentTree: context.register(context.obj({ Nums: owned })),
    ParentTreeNextKey: owned.size() / 2,
    [FIGURES_KEY]: tree.described,
  });
  writeNameTree(
    root,
    'IDTree',
    Array.from(tree.cells, ([id, cell]) => [textString(id), cell]),
  );
  setEntries(catalog, { StructTreeRoot: rootRef, MarkInfo: { Marked: true } });
  if (options.language) setEntry(catalog, 'Lang', textString(options.language));
  return tree.report;
}

/** By the numbers of its content. */
const ownersIn = ({ owners }: GrowingTree, holder: PDFRef) =>
  Array.from(owners.get(holder) ?? [], owner => owner ?? PDFNull);
