import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import { ensureRoot, onlyDocument } from '../tags/locateTag';
import { addToPages } from './addToPages';
import { contentElements } from './contentElements';
import { markContent } from './markContent';
import { growingTree, PageElements } from './pageElements';

/** An added text is never taken for a heading. */
const SIZES = { body: 12, headings: [] };

/**
 * Where the tags belong to the file, texts and pictures that the editor has added to these pages get theirs, each after
 * those of its page.
 */
export async function tagAdded(doc: PDFDocument, changed: readonly PDFPage[]) {
  const { pages } = await markContent(doc, {}, changed);
  if (!pages.some(({ items }) => items.length)) return;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const tree = growingTree(doc.context, parent.ref);
  const added = pages.map(content => {
    const { ref } = content.page;
    return { page: ref, elements: contentElements(new PageElements(tree, ref, []), content, SIZES) };
  });
  addToPages(parent, added);
  finishStructure(doc);
}
