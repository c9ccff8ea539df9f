import { asDict, entryAt, nameAt, oneOrManyAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';

export interface WalkedTag {
  element: PDFDict;
  /** On which its content lies, unless that says otherwise. */
  page: PDFObject | undefined;
}

/** Whether a kid of an element is one too, and no content or object. */
export function isElement(kid: PDFObject | undefined): kid is PDFDict {
  const dict = asDict(kid);
  return !!entryAt(dict, 'S') && !['MCR', 'OBJR'].includes(nameAt(dict, 'Type') ?? '');
}

/**
 * An element or the root, and all below: each once, before those in it. What changes in its /K before the next one is
 * asked for counts.
 */
export function* walkTags(top: PDFDict, inheritedPage?: PDFObject): Generator<WalkedTag, void> {
  const seen = new Set<PDFDict>();
  const waiting: WalkedTag[] = [{ element: top, page: inheritedPage }];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { element } = next;
    if (seen.has(element)) continue;
    seen.add(element);
    const page = entryAt(element, 'Pg') ?? next.page;
    yield { element, page };
    for (const kid of oneOrManyAt(element, 'K').reverse()) if (isElement(kid)) waiting.push({ element: kid, page });
  }
}
