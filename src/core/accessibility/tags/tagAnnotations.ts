import { annotations } from '../../pdf/annotations';
import { dictAt, dictsAt, entryAt, itemsAt, setEntry, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFPage } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { annotationRole } from '../../structure/annotationRole';
import { structureRoot } from '../../structure/mergeStructure';
import { walkTags } from '../../structure/walkTags';
import { ensureRoot, newElement, onlyDocument } from './locateTag';
import type { AnnotationTagging } from './tagTree';

/** Gives each comment, link and field an element that has none. Says how many. */
export function tagAnnotations(doc: PDFDocument, options: AnnotationTagging = {}): number {
  const { fieldsOnly, prefix = '', suffix = '' } = options;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const untagged = doc
    .getPages()
    .flatMap(untaggedAnnotations(doc))
    .filter(({ ref, role }) => ref && (!fieldsOnly || role === 'Form'));
  const elements = untagged.map(({ ref, dict, role, page }) => {
    const label = textOf(dict, 'TU', 'Contents') ?? textAt(dictAt(dict, 'Parent'), 'TU') ?? textAt(dict, 'T');
    const alt = `${prefix}${label ?? ''}${suffix}`.trim();
    return newElement(doc.context, role, {
      P: parent.ref,
      Pg: page.ref,
      K: { Type: 'OBJR', Obj: ref, Pg: page.ref },
      Alt: alt ? hexText(alt) : undefined,
    }).ref;
  });
  if (elements.length) setEntry(parent.dict, 'K', [...itemsAt(parent.dict, 'K'), ...elements]);
  return elements.length;
}

/** Gives those of a page that the structure doesn't name. */
export function untaggedAnnotations(doc: PDFDocument) {
  const named = structuredObjects(doc);
  return (page: PDFPage) =>
    annotations(page).flatMap(({ ref, dict }) => {
      const role = annotationRole(dict);
      return !role || (ref && named.has(ref)) ? [] : [{ page, ref, dict, role }];
    });
}

export function structuredObjects(doc: PDFDocument): Set<PDFObject> {
  const root = structureRoot(doc);
  const objects = root ? [...walkTags(root)].flatMap(({ element }) => dictsAt(element, 'K')) : [];
  return new Set(objects.flatMap(kid => entryAt(kid, 'Obj') ?? []));
}

export const textOf = (dict: PDFDict, ...keys: readonly string[]) =>
  keys.map(key => textAt(dict, key)).find(text => text !== undefined);
