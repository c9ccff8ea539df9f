import { itemsAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { finishStructure } from '../structure/finishStructure';
import { elementRefs, ensureRoot, onlyDocument, type Tag } from '../tags/locateTag';
import { walkTags } from '../tags/walkTags';
import { contentElements } from './contentElements';
import { markContent } from './markContent';
import { growingTree, PageElements } from './pageElements';

/** Nothing that is added by itself is known to be a heading. */
const SIZES = { body: 12, headings: [] };

/** Where the tags belong to the file, texts and pictures that the editor has added get theirs, after those of their page. */
export async function tagAdded(doc: PDFDocument) {
  const { pages } = await markContent(doc, {}, true);
  if (!pages.some(({ items }) => items.length)) return;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const tree = growingTree(doc.context, parent.ref);
  const slots = lastSlots(parent);
  const added = new Map<number, PDFRef[]>();
  let slot = -1;
  for (const content of pages) {
    const { ref } = content.page;
    slot = slots.get(ref) ?? slot;
    const elements = contentElements(new PageElements(tree, ref, []), content, SIZES);
    added.set(slot, [...(added.get(slot) ?? []), ...elements]);
  }
  const kids = itemsAt(parent.dict, 'K').flatMap((kid, slot) => [kid, ...(added.get(slot) ?? [])]);
  setEntry(parent.dict, 'K', [...(added.get(-1) ?? []), ...kids]);
  finishStructure(doc);
}

/** By page: the place of the last element that has something of it. */
function lastSlots(parent: Tag) {
  const slots = new Map<PDFObject | undefined, number>();
  for (const { dict, page, slot } of elementRefs(parent))
    for (const tag of walkTags(dict, page)) slots.set(tag.page, slot);
  return slots;
}
