import type { Losses } from '../document/losses';
import { dropActionsWithLinks } from '../links/dropActions';
import { annotations } from '../pdf/annotations';
import { allDicts, forEachDirect } from '../pdf/cleanup';
import { asDict, deleteEntries, dictAt, entryAt, itemsAt, nameAt } from '../pdf/objects';
import { type PDFDict, type PDFDocument, type PDFObject, type PDFPage, PDFRef } from '../pdf/pdflib';
import { namePairs } from '../pdf/trees';
import { loseAnnotations } from './loseAnnotations';

const isAttached = ({ dict }: { dict: PDFDict }) => nameAt(dict, 'Subtype') === 'FileAttachment';
const namesOf = (doc: PDFDocument) => dictAt(doc.catalog, 'Names');
const listed = (doc: PDFDocument) => namePairs(dictAt(namesOf(doc), 'EmbeddedFiles')).map(([, value]) => value);

export const attachedOn = (page: PDFPage) => annotations(page).filter(isAttached);

/** Attachments that the document lists, and those that stand on its pages. */
export const countAttachments = (doc: PDFDocument) =>
  listed(doc).length + doc.getPages().reduce((count, page) => count + attachedOn(page).length, 0);

/** Takes out the attached files wherever something names them: pages, tags and pictures may have files of their own. */
export function removeAttachments(doc: PDFDocument, losses: Losses, dicts = allDicts(doc)): number {
  const { catalog, context } = doc;
  const count = countAttachments(doc);
  const files = listed(doc);
  for (const page of doc.getPages()) {
    files.push(...attachedOn(page).flatMap(({ dict }) => itemsAt(dict, 'FS')));
    loseAnnotations(page, isAttached, losses);
  }
  for (const dict of dicts) {
    for (const key of ['AF', 'MCAF']) files.push(...itemsAt(dict, key));
    deleteEntries(dict, 'AF', 'MCAF');
  }
  deleteEntries(namesOf(doc), 'EmbeddedFiles');
  deleteEntries(catalog, 'Collection');
  if (nameAt(catalog, 'PageMode') === 'UseAttachments') deleteEntries(catalog, 'PageMode');

  // Whether an action opens an attached file, which it names.
  const opensFile = (dict: PDFDict) => nameAt(dict, 'S') === 'GoToE' && !entryAt(dict, 'F');
  const dead = new Set(dicts.filter(opensFile));
  dropActionsWithLinks(doc, dicts, dead);
  losses.annotations ||= dead.size > 0;
  for (const file of files) deleteFile(context, file);
  return count;
}

/** Anything else may lead to it: a film, or another program's own list. */
function deleteFile(context: PDFDocument['context'], file: PDFObject) {
  const specification = asDict(context.lookup(file));
  for (const key of ['EF', 'RF'])
    forEachDirect(dictAt(specification, key), value => value instanceof PDFRef && context.delete(value));
  if (file instanceof PDFRef) context.delete(file);
}
