import { dictsIn, refsFrom } from '../pdf/cleanup';
import { asText, dictAt, entryAt, itemsAt, nameAt, objectAt, setList } from '../pdf/objects';
import { type PDFDocument, type PDFPage, PDFPageLeaf, type PDFRef } from '../pdf/pdflib';
import { writeNameTree } from '../pdf/trees';
import { type StoredAttachment, storedAttachments } from './readAttachments';

/**
 * Leaves out the attachments that nothing on a page opens, and tells how many. Files that belong to a page or to a comment
 * stay.
 */
export function keepOpenedFiles(out: PDFDocument): number {
  const attachments = storedAttachments(out);
  const listed = itemsAt(out.catalog, 'AF');
  if (attachments.length + listed.length === 0) return 0;

  const { opened, reached } = filesOpenedOn(out.getPages(), attachments);
  const names = dictAt(out.catalog, 'Names');
  if (names)
    writeNameTree(
      names,
      'EmbeddedFiles',
      opened.map(({ key, value }) => [key, value]),
    );
  const files = new Set(opened.map(({ value }) => value));
  setList(
    out.catalog,
    'AF',
    listed.filter(file => files.has(file) || reached.has(file as PDFRef)),
  );
  return attachments.length - opened.length;
}

/** The attachments that links or comments of the pages open, and all that these lead to. */
export function filesOpenedOn(pages: readonly PDFPage[], attachments: readonly StoredAttachment[]) {
  const starts = pages.flatMap(({ node }) => ['Annots', 'AF', 'AA'].flatMap(key => entryAt(node, key) ?? []));
  const context = pages[0]?.node.context;
  const reached = context ? refsFrom(context, starts, object => object instanceof PDFPageLeaf) : new Set<PDFRef>();
  const dicts = dictsIn([...starts, ...Array.from(reached).flatMap(ref => context?.lookup(ref) ?? [])]);
  const keys = new Set(
    dicts.flatMap(dict => (nameAt(dict, 'S') === 'GoToE' ? (asText(objectAt(dictAt(dict, 'T'), 'N')) ?? []) : [])),
  );
  const opened = attachments.filter(({ keyText, value }) => keys.has(keyText) || reached.has(value as PDFRef));
  return { opened, reached };
}
