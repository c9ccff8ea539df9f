import { dictsIn, refsFrom } from '../pdf/cleanup';
import { asText, dictAt, entryAt, itemsAt, nameAt, objectAt, setList } from '../pdf/objects';
import { type PDFDocument, PDFPageLeaf, type PDFRef } from '../pdf/pdflib';
import { writeNameTree } from '../pdf/trees';
import { storedAttachments } from './readAttachments';

/** Leaves out the attachments that nothing on a page opens. Files that belong to a page or to a comment stay. */
export function keepOpenedFiles(out: PDFDocument) {
  const { catalog, context } = out;
  const attachments = storedAttachments(out);
  if (attachments.length + itemsAt(catalog, 'AF').length === 0) return;

  const ofPages = out
    .getPages()
    .flatMap(({ node }) => [entryAt(node, 'Annots'), entryAt(node, 'AF'), entryAt(node, 'AA')]);
  const reached = refsFrom(context, ofPages, object => object instanceof PDFPageLeaf);
  const dicts = dictsIn([...ofPages, ...Array.from(reached, ref => context.lookup(ref))].filter(object => !!object));
  const opened = new Set(
    dicts.flatMap(dict => (nameAt(dict, 'S') === 'GoToE' ? (asText(objectAt(dictAt(dict, 'T'), 'N')) ?? []) : [])),
  );
  const kept = attachments.filter(({ keyText, value }) => opened.has(keyText) || reached.has(value as PDFRef));
  const files = new Set(kept.map(({ value }) => value));
  const names = dictAt(catalog, 'Names');
  if (names)
    writeNameTree(
      names,
      'EmbeddedFiles',
      kept.map(({ key, value }) => [key, value]),
    );
  setList(
    catalog,
    'AF',
    itemsAt(catalog, 'AF').filter(file => files.has(file) || reached.has(file as PDFRef)),
  );
}
