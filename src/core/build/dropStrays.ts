import { dropStrayFonts } from '../forms/file/dropStrayFonts';
import { fieldNodes, formOf, isField, parentField } from '../forms/file/fieldTree';
import { annotations } from '../pdf/annotations';
import { deleteEntries, entryAt, itemsAt, nameAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { type Build, copiesOf } from './build';

/** The notes of comments need not be listed on a page. */
const isComment = (dict: PDFDict) => !!entryAt(dict, 'Rect') && !['Popup', undefined].includes(nameAt(dict, 'Subtype'));

/**
 * An action or a reply can name a field or a comment that is on none of the pages left, nor in the form: it would bring
 * the answer along. What a field names as its parent may be anything.
 */
export function dropStrays(build: Build) {
  const { out } = build;
  const cut = copiesOf(build).filter(copy => copy.isCut);
  if (cut.length === 0) return;

  const fields = fieldNodes(out.context, itemsAt(formOf(out), 'Fields'));
  const shown = new Set([...fields, ...out.getPages().flatMap(annotations)].map(({ dict }) => dict));
  for (const copy of cut) copy.deleteDicts(dict => !shown.has(dict) && (isField(dict) || isComment(dict)));
  for (const { dict } of fields) if (!parentField(dict)) deleteEntries(dict, 'Parent');
  if (cut.some(copy => copy.lacksPages)) dropStrayFonts(out);
}
