import { annotations } from '../../pdf/annotations';
import { asDict, deleteEntries, dictAt, dictOf, entryAt, listAt, nameAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { isTagged } from '../../structure/mergeStructure';

/** Takes the structure tree out of a document, with all that leads into it. */
export function removeStructure(doc: PDFDocument) {
  const hadTree = isTagged(doc);
  deleteEntries(doc.catalog, 'StructTreeRoot');
  for (const [, object] of doc.context.enumerateIndirectObjects()) {
    const dict = dictOf(object);
    if (!dict) continue;
    deleteEntries(dict, 'StructParents', 'StructParent');
    if (hadTree) forgetElements(dict);
  }
  for (const page of doc.getPages())
    for (const { ref, dict } of annotations(page)) if (!ref) deleteEntries(dict, 'StructParent');
}

/** Besides their pages, bookmarks, links and named places may name elements (ISO 32000-2, 12.3.2.3). */
function forgetElements(dict: PDFDict) {
  if (entryAt(dict, 'Title')) deleteEntries(dict, 'SE');
  for (const holder of [dict, dictAt(dict, 'A')]) {
    if (!entryAt(holder, 'SD')) continue;
    const isPlace = entryAt(asDict(listAt(holder, 'SD')?.[0]), 'S');
    if (isPlace || nameAt(holder, 'S') === 'GoTo') deleteEntries(holder, 'SD');
  }
}
