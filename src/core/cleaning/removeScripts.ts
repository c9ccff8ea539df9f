import { formOf } from '../forms/file/fieldTree';
import { dropActions } from '../links/dropActions';
import { allDicts } from '../pdf/cleanup';
import { deleteEntries, dictAt, entriesOf, nameAt, objectAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../pdf/pdflib';
import { namePairs } from '../pdf/trees';

const SCRIPT_ACTIONS = ['JavaScript', 'Launch', 'ImportData', 'Rendition'];
/** Lists of scripts, and of pages and films that only scripts ask for. */
const LISTS = ['JavaScript', 'Pages', 'Templates', 'Renditions', 'AlternatePresentations'];
const isScript = (dict: PDFDict) => SCRIPT_ACTIONS.includes(nameAt(dict, 'S') ?? '');

/** What runs a program, and all that happens by itself. */
function scriptsIn(doc: PDFDocument, dicts: readonly PDFDict[]): Set<PDFObject | undefined> {
  const listed = namePairs(dictAt(dictAt(doc.catalog, 'Names'), 'JavaScript'));
  const found = new Set<PDFObject | undefined>([
    ...listed.map(([, value]) => doc.context.lookup(value)),
    ...dicts.filter(isScript),
    ...dicts.flatMap(dict => entriesOf(dictAt(dict, 'AA')).map(([, action]) => action)),
    ...dicts.map(dict => objectAt(dict, 'OnInstantiate')),
    objectAt(formOf(doc), 'XFA'),
  ]);
  found.delete(undefined);
  return found;
}

export const countScripts = (doc: PDFDocument, dicts = allDicts(doc)) => scriptsIn(doc, dicts).size;

/** Actions of other kinds that came after a script take its place. */
export function removeScripts(doc: PDFDocument, dicts = allDicts(doc)): number {
  const found = scriptsIn(doc, dicts);
  deleteEntries(dictAt(doc.catalog, 'Names'), ...LISTS);
  deleteEntries(formOf(doc), 'XFA');
  // The requirements of a document may name a script that is to run first.
  deleteEntries(doc.catalog, 'Requirements');
  const dead = new Set(dicts.filter(isScript));
  for (const dict of dicts) {
    // 3D scenes run a script when they are shown.
    deleteEntries(dict, 'AA', 'OnInstantiate');
    if (dead.size) dropActions(dict, dead);
  }
  return found.size;
}
