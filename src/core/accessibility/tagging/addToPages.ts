import { itemsAt, setEntry } from '../../pdf/objects';
import type { PDFObject, PDFRef } from '../../pdf/pdflib';
import { walkTags } from '../../structure/walkTags';
import { elementRefs, type Tag } from '../tags/locateTag';

/** Puts new elements after those that their pages have. */
export function addToPages(parent: Tag, news: readonly { page: PDFRef; elements: readonly PDFRef[] }[]) {
  const slots = lastSlots(parent);
  const kids = itemsAt(parent.dict, 'K');
  const added = new Map<number, PDFRef[]>();
  for (const { page, elements } of news) {
    const slot = slots.get(page) ?? kids.length - 1;
    added.set(slot, [...(added.get(slot) ?? []), ...elements]);
  }
  const after = (slot: number) => added.get(slot) ?? [];
  setEntry(parent.dict, 'K', [...after(-1), ...kids.flatMap((kid, slot) => [kid, ...after(slot)])]);
}

/** By page: the place of the last element that has something of it. */
function lastSlots(parent: Tag) {
  const slots = new Map<PDFObject | undefined, number>();
  for (const { dict, page, slot } of elementRefs(parent))
    for (const tag of walkTags(dict, page)) slots.set(tag.page, slot);
  return slots;
}
