import { dropActionsWithLinks } from '../links/dropActions';
import { allDicts } from '../pdf/cleanup';
import { asDict, nameAt, oneOrManyAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';

const ON_FORMS = ['SubmitForm', 'ResetForm', 'ImportData'];

/** What shows or hides something names comments themselves, and fields mostly by their names. */
const actsOnFields = (action: PDFDict) =>
  ON_FORMS.includes(nameAt(action, 'S') ?? '') ||
  (nameAt(action, 'S') === 'Hide' && !oneOrManyAt(action, 'T').some(asDict));

/**
 * Once the form has gone, links, bookmarks and pages could still send, clear or show it: takes out these actions, and the
 * links that did nothing else.
 */
export function dropFormActions(doc: PDFDocument) {
  const dicts = allDicts(doc);
  dropActionsWithLinks(doc, dicts, new Set(dicts.filter(actsOnFields)));
}
