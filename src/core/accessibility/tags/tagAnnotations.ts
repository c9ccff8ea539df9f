import { annotations } from '../../pdf/annotations';
import { dictAt, dictsAt, entryAt, itemsAt, nameAt, setEntry, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFPage } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { structureRoot } from '../structure/mergeStructure';
import { ensureRoot, newElement, onlyDocument } from './locateTag';
import type { AnnotationTagging } from './tagTree';
import { walkTags } from './walkTags';

/** Readers pass over them. */
const SILENT = ['Popup', 'PrinterMark', 'TrapNet'];

const ROLES: Readonly<Record<string, string>> = { Widget: 'Form', Link: 'Link' };

/** Gives each comment, link and field an element that has none. Says how many. */
export function tagAnnotations(doc: PDFDocument, options: AnnotationTagging = {}): number {
  const { fieldsOnly, prefix = '', suffix = '' } = options;
  const parent = onlyDocument(doc) ?? ensureRoot(doc);
  const untagged = doc
    .getPages()
    .flatMap(untaggedAnnotations(doc))
    .filter(({ ref, subtype }) => ref && (!fieldsOnly || subtype === 'Widget'));
  const elements = untagged.map(({ ref, dict, subtype, page }) => {
    const label = textOf(dict, 'TU', 'Contents') ?? textAt(dictAt(dict, 'Parent'), 'TU') ?? textAt(dict, 'T');
    const alt = `${prefix}${label ?? ''}${suffix}`.trim();
    return newElement(doc.context, ROLES[subtype] ?? 'Annot', {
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
      const subtype = nameAt(dict, 'Subtype') ?? '?';
      return (ref && named.has(ref)) || SILENT.includes(subtype) ? [] : [{ page, ref, dict, subtype }];
    });
}

export function structuredObjects(doc: PDFDocument): Set<PDFObject> {
  const root = structureRoot(doc);
  const objects = root ? [...walkTags(root)].flatMap(({ element }) => dictsAt(element, 'K')) : [];
  return new Set(objects.flatMap(kid => entryAt(kid, 'Obj') ?? []));
}

export const textOf = (dict: PDFDict, ...keys: readonly string[]) =>
  keys.map(key => textAt(dict, key)).find(text => text !== undefined);
