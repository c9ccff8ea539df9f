import { annotations } from '../../pdf/annotations';
import { asRef, entryAt, nameAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFRef } from '../../pdf/pdflib';
import { annotationRole } from '../../structure/annotationRole';
import { annotationElement } from './annotationElement';
import type { PageElements } from './pageElements';

interface TaggedAnnotation {
  dict: PDFDict;
  element: PDFRef;
  /** The annotation has the element of another one. */
  isPart: boolean;
}

/**
 * Gives the annotations of a page their elements, but for those that are in `elementOf`, which gets them: with nothing where
 * the element isn't known.
 */
export function annotationElements(
  elements: PageElements,
  page: PDFPage,
  linkText: (link: PDFDict) => PDFObject,
  elementOf: Map<PDFObject | undefined, PDFRef | undefined>,
): TaggedAnnotation[] {
  const tagged: TaggedAnnotation[] = [];
  const all = annotations(page);
  for (const { ref, dict } of all) {
    const role = annotationRole(dict);
    if (!ref || elementOf.has(ref) || !role) continue;
    const element = annotationElement(elements, role, ref, dict, linkText);
    elementOf.set(ref, element);
    tagged.push({ dict, element, isPart: false });
  }
  // The window of a comment belongs to what the comment is.
  for (const { ref, dict } of all) {
    const element = nameAt(dict, 'Subtype') === 'Popup' && elementOf.get(asRef(entryAt(dict, 'Parent')));
    if (!ref || !element || elementOf.has(ref)) continue;
    elementOf.set(ref, element);
    elements.addObject(element, ref);
    tagged.push({ dict, element, isPart: true });
  }
  return tagged;
}
