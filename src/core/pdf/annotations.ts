// A page's /Annots. The library's own ways to change it also rewrite the page's content and resources.
import { asDict, asRef, itemsAt, setList } from './objects';
import type { PDFDict, PDFObject, PDFPage, PDFRef } from './pdflib';

export interface PageAnnotation {
  /** Its rank in /Annots, where entries that are no dictionaries count too. */
  index: number;
  /** None when the dictionary stands in the array itself. */
  ref: PDFRef | undefined;
  dict: PDFDict;
}

export const annotations = ({ node }: PDFPage): PageAnnotation[] =>
  itemsAt(node, 'Annots').flatMap((entry, index) => {
    const dict = asDict(node.context.lookup(entry));
    return dict ? [{ index, ref: asRef(entry), dict }] : [];
  });

export const appendAnnotations = ({ node }: PDFPage, refs: readonly PDFRef[]) =>
  setList(node, 'Annots', [...itemsAt(node, 'Annots'), ...refs]);

/** Says how many were removed. */
export function removeAnnotations(page: PDFPage, goes: (annotation: PageAnnotation) => boolean): number {
  const ranks = new Set(annotations(page).flatMap(annotation => (goes(annotation) ? annotation.index : [])));
  const stays = (_: PDFObject, index: number) => !ranks.has(index);
  if (ranks.size) setList(page.node, 'Annots', itemsAt(page.node, 'Annots').filter(stays));
  return ranks.size;
}

export const removeAnnotationRefs = (page: PDFPage, refs: readonly PDFRef[]) =>
  removeAnnotations(page, ({ ref }) => ref !== undefined && refs.includes(ref));
