import { entryAt } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import { TAGS_LEFT_KEY } from '../../structure/ownKeys';
import { ensureRoot, onlyDocument } from '../tags/locateTag';
import { markedPlaces } from '../tags/markedPlaces';
import { addToPages } from './addToPages';
import { contentElements } from './contentElements';
import { textSizes } from './groupBlocks';
import { markContent } from './markContent';
import type { MarkedItem } from './markedItem';
import { growingTree, PageElements } from './pageElements';

/** An added text is never taken for a heading. */
const SIZES = { body: 12, headings: [] };

/** Where the highest of its texts stands that have tags. */
const topOf = (page: PDFPage) => Math.max(-Infinity, ...markedPlaces(page).map(({ rect }) => rect[3]));

/**
 * Where the tags belong to the file, texts and pictures that the editor has added to these pages get theirs, each after
 * those of its page: before them what stands above all that they name.
 */
export async function tagAdded(doc: PDFDocument, changed: readonly PDFPage[]) {
  const isWhole = ({ node }: PDFPage) => !!entryAt(node, TAGS_LEFT_KEY);
  const tops = new Map(changed.map(page => [page.ref, isWhole(page) ? -Infinity : topOf(page)]));
  const { pages } = await markContent(doc, {}, changed);
  if (!pages.some(({ items }) => items.length)) return;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const tree = growingTree(doc.context, parent.ref);
  const added = pages.map(({ page, zones, items }) => {
    const elements = new PageElements(tree, page.ref, []);
    const sizes = isWhole(page) ? textSizes(items) : SIZES;
    const top = tops.get(page.ref) ?? -Infinity;
    const isAbove = ({ bbox, y }: MarkedItem) => (bbox?.[1] ?? y) > top;
    const written = (items: readonly MarkedItem[]) => contentElements(elements, { zones, items }, sizes);
    return {
      page: page.ref,
      first: written(items.filter(isAbove)),
      elements: written(items.filter(item => !isAbove(item))),
    };
  });
  addToPages(doc, parent, added);
  finishStructure(doc);
}
