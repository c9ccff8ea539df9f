// The embedded files of a document whose pages were copied.
import { annotations } from '../pdf/annotations';
import {
  deleteEntries,
  dictAt,
  ensureDict,
  entryAt,
  itemsAt,
  nameAt,
  objectAt,
  setEntry,
  setList,
} from '../pdf/objects';
import { type PDFDocument, type PDFObject, type PDFPage, PDFRef } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { sameBytes } from '../pdf/strings';
import { keyBytes, keyLike, type TreePair, writeNameTree } from '../pdf/trees';
import { type Attachment, attachmentId, freeNames } from './attachment';
import type { PortfolioLayout } from './portfolio';
import { readAttachment, type StoredAttachment, storedAttachments, withoutFolder } from './readAttachments';
import { readPortfolio } from './readPortfolio';
import { writeAttachments } from './writeAttachments';
import { writePortfolio } from './writePortfolio';

/** Those of all files, the main one first, or the `edited` list. Without a layout they are no portfolio. */
export function carryAttachments(
  out: PDFDocument,
  copies: readonly SourceCopy[],
  edited: readonly Attachment[] | undefined,
  layout: PortfolioLayout | null,
) {
  for (const copy of copies) if (copy.isCut) dropFilesOfLeftOut(copy);
  setList(
    out.catalog,
    'AF',
    copies.flatMap(copy => itemsAt(copy.catalog, 'AF')),
  );

  const keepsLayout = JSON.stringify(layout) === JSON.stringify(readPortfolio(out));
  if (copies.length > 1 || (!layout && !keepsLayout)) joinFiles(out, copies, layout !== null);
  if (!layout) deleteEntries(out.catalog, 'Collection');
  if (edited || (layout && !keepsLayout)) rewrite(out, edited, layout);
}

function joinFiles(out: PDFDocument, copies: readonly SourceCopy[], isPortfolio: boolean) {
  const files = copies.map(copy => ({ copy, stored: storedAttachments(copy) }));
  const model = files.flatMap(file => file.stored)[0]?.key;
  const freeKey = freeNames();
  const pairs = files.flatMap(({ copy, stored }, index) => {
    const renamed = new Map<string, PDFObject>();
    const pairs = stored.map(({ key, keyText, value }): TreePair => {
      // The number of a folder means something only in its own portfolio.
      const text = freeKey(isPortfolio && index === 0 ? keyText : withoutFolder(keyText));
      const newKey = keyLike(index === 0 ? key : model, text);
      if (keyBytes(newKey) !== keyBytes(key)) renamed.set(keyBytes(key), newKey);
      return [newKey, value];
    });
    if (renamed.size) followKeys(copy, renamed);
    return pairs;
  });
  setFiles(out, pairs);
}

/** The files that comments hold, as stored. */
const filesOfComments = (pages: readonly PDFPage[]) =>
  pages.flatMap(annotations).flatMap(({ dict }) => entryAt(dict, 'FS') ?? []);

/** The catalogue of an archive also lists the files of pages and comments, which are no attachments of the document. */
function dropFilesOfLeftOut(copy: SourceCopy) {
  if (itemsAt(copy.catalog, 'AF').length === 0) return;
  const filesOn = (pages: readonly PDFPage[]) => [
    ...filesOfComments(pages),
    ...pages.flatMap(({ node }) => itemsAt(node, 'AF')),
  ];
  const going = new Set<unknown>(filesOn(copy.leftOut).map(file => copy.copyOf(file as PDFRef)));
  for (const file of [...filesOn(copy.pages()), ...storedAttachments(copy).map(({ value }) => value)])
    going.delete(file);
  setList(
    copy.catalog,
    'AF',
    itemsAt(copy.catalog, 'AF').filter(file => !going.has(file)),
  );
}

/** Files that pages and comments have lost. An attachment stays, and so does what another comment holds. */
export function dropFiles(out: PDFDocument, files: readonly PDFObject[]) {
  if (files.length === 0) return;
  const kept = new Set([...filesOfComments(out.getPages()), ...storedAttachments(out).map(({ value }) => value)]);
  const going = new Set(files.filter(file => !kept.has(file)));
  setList(
    out.catalog,
    'AF',
    itemsAt(out.catalog, 'AF').filter(file => !going.has(file)),
  );
  for (const file of going) if (file instanceof PDFRef) out.context.delete(file);
}

function setFiles({ catalog }: PDFDocument, pairs: readonly TreePair[]) {
  const names = pairs.length ? ensureDict(catalog, 'Names') : dictAt(catalog, 'Names');
  if (names) writeNameTree(names, 'EmbeddedFiles', pairs);
}

/** A file's links go on leading to its own attachments. */
function followKeys(copy: SourceCopy, renamed: ReadonlyMap<string, PDFObject>) {
  for (const action of copy.dicts()) {
    const step = nameAt(action, 'S') === 'GoToE' ? dictAt(action, 'T') : undefined;
    const key = objectAt(step, 'N') && renamed.get(keyBytes(objectAt(step, 'N')));
    if (step && key) setEntry(step, 'N', key);
  }
}

function rewrite(out: PDFDocument, edited: readonly Attachment[] | undefined, layout: PortfolioLayout | null) {
  const unused = new Map<StoredAttachment, Attachment>();
  const unreadable: TreePair[] = [];
  for (const file of storedAttachments(out)) {
    const attachment = readAttachment(file);
    if (attachment) unused.set(file, attachment);
    // The user has never seen it in the list, and so has not removed it.
    else unreadable.push([keyLike(file.key, file.keyText), file.value]);
  }
  const list = edited ?? [...unused.values()];

  // By content, and first also by name: a file that was renamed or moved is still the same file.
  const originals = new Map<Attachment, StoredAttachment>();
  for (const byName of [true, false]) {
    for (const attachment of list.filter(attachment => !originals.has(attachment))) {
      const isIt = ([, read]: [StoredAttachment, Attachment]) =>
        (!byName || attachmentId(read) === attachmentId(attachment)) && sameBytes(read.bytes, attachment.bytes);
      const [original] = [...unused].find(isIt) ?? [];
      if (original && unused.delete(original)) originals.set(attachment, original);
    }
  }

  const removed = new Set<PDFObject | undefined>(Array.from(unused.keys(), file => file.specification));
  setList(
    out.catalog,
    'AF',
    itemsAt(out.catalog, 'AF').filter(entry => !removed.has(out.context.lookup(entry))),
  );
  // Tags and pages may name it too. Only a comment keeps it: the user still sees it there.
  const ofComments = new Set(filesOfComments(out.getPages()));
  for (const { value } of unused.keys())
    if (value instanceof PDFRef && !ofComments.has(value)) out.context.delete(value);
  setFiles(out, unreadable);
  if (layout) writePortfolio(out, list, layout, originals);
  else writeAttachments(out, list, { originals });
}
