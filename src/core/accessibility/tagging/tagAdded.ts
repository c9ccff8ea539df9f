import { itemsAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFPage, PDFRef } from '../../pdf/pdflib';
import { finishStructure } from '../structure/finishStructure';
import { elementRefs, ensureRoot, onlyDocument, type Tag } from '../tags/locateTag';
import { walkTags } from '../tags/walkTags';
import { contentElements } from './contentElements';
import { markContent } from './markContent';
import { growingTree, PageElements } from './pageElements';

/** Nothing that is added by itself is known to be a heading. */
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
  const slots = lastSlots(parent);
  const kids = itemsAt(parent.dict, 'K');
  const added = new Map<number, PDFRef[]>();
  for (const content of pages) {
    const { ref } = content.page;
    const slot = slots.get(ref) ?? kids.length - 1;
    const elements = contentElements(new PageElements(tree, ref, []), content, SIZES);
    added.set(slot, [...(added.get(slot) ?? []), ...elements]);
  }
  const after = (slot: number) => added.get(slot) ?? [];
  setEntry(parent.dict, 'K', [...after(-1), ...kids.flatMap((kid, slot) => [kid, ...after(slot)])]);
  finishStructure(doc);
}

/** By page: the place of the last element that has something of it. */
function lastSlots(parent: Tag) {
  const slots = new Map<PDFObject | undefined, number>();
  for (const { dict, page, slot } of elementRefs(parent))
    for (const tag of walkTags(dict, page)) slots.set(tag.page, slot);
  return slots;
}
