// The embedded files of a document whose pages were copied.
import { compact } from '../../shared/compact';
import { type FileFacts, freeNames, storedId } from '../document/attachment';
import type { BinaryId } from '../document/binaries';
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
import { keyBytes, keyLike, type TreePair, writeNameTree } from '../pdf/trees';
import { attachmentsInForce, type EditedAttachments } from './attachmentsInForce';
import type { PortfolioLayout } from './portfolio';
import { embeddedStream, listFiles, type StoredAttachment, storedAttachments, withoutFolder } from './readAttachments';
import { readPortfolio } from './readPortfolio';
import { type FileToWrite, writeAttachments } from './writeAttachments';
import { writePortfolio } from './writePortfolio';

/** The embedded files of an opened one. */
interface Opened {
  sourceId: string;
  copy: SourceCopy;
  stored: readonly StoredAttachment[];
}

/**
 * The attachments of all files, the main one first, or the list that the user has edited. Without a layout they are no
 * portfolio. Gives their keys, by their ids.
 */
export function carryAttachments(
  out: PDFDocument,
  sources: readonly { id: string; copy: SourceCopy }[],
  edited: EditedAttachments,
  layout: PortfolioLayout | null,
  binaries: ReadonlyMap<BinaryId, Uint8Array> = new Map(),
): ReadonlyMap<string, PDFObject> {
  const copies = sources.map(({ copy }) => copy);
  for (const copy of copies) if (copy.isCut) dropFilesOfLeftOut(copy);
  setList(
    out.catalog,
    'AF',
    copies.flatMap(copy => itemsAt(copy.catalog, 'AF')),
  );

  const keepsLayout = JSON.stringify(layout) === JSON.stringify(readPortfolio(out));
  let files = sources.map(({ id, copy }): Opened => ({ sourceId: id, copy, stored: storedAttachments(copy) }));
  if (files.length > 1 || (!layout && !keepsLayout)) files = joinFiles(out, files, layout !== null);
  if (!layout) deleteEntries(out.catalog, 'Collection');
  if (edited.attachments || (layout && !keepsLayout)) return rewrite(out, files, edited, layout, binaries);
  return new Map(
    files.flatMap(({ sourceId, stored }) =>
      stored.flatMap(({ rank, key }) => (key ? [[storedId({ sourceId, rank }), key] as const] : [])),
    ),
  );
}

/** Gives them with the keys that they have now. */
function joinFiles(out: PDFDocument, files: readonly Opened[], isPortfolio: boolean): Opened[] {
  const model = files.flatMap(file => file.stored)[0]?.key;
  const freeKey = freeNames();
  const joined = files.map(({ stored, ...file }, index) => {
    const renamed = new Map<string, PDFObject>();
    const now = stored.map((attachment): StoredAttachment => {
      const { key, keyText } = attachment;
      // The number of a folder means something only in its own portfolio.
      const text = freeKey(isPortfolio && index === 0 ? keyText : withoutFolder(keyText));
      const newKey = keyLike(index === 0 ? key : model, text);
      if (keyBytes(newKey) !== keyBytes(key)) renamed.set(keyBytes(key), newKey);
      return { ...attachment, key: newKey, keyText: text };
    });
    followKeys(file.copy, renamed);
    return { ...file, stored: now };
  });
  setFiles(
    out,
    joined.flatMap(({ stored }) => stored.map(({ key, value }): TreePair => [key, value])),
  );
  return joined;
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
  if (renamed.size === 0) return;
  for (const action of copy.dicts()) {
    const step = nameAt(action, 'S') === 'GoToE' ? dictAt(action, 'T') : undefined;
    const key = objectAt(step, 'N') && renamed.get(keyBytes(objectAt(step, 'N')));
    if (step && key) setEntry(step, 'N', key);
  }
}

function rewrite(
  out: PDFDocument,
  files: readonly Opened[],
  edited: EditedAttachments,
  layout: PortfolioLayout | null,
  binaries: ReadonlyMap<BinaryId, Uint8Array>,
) {
  const places = new Map(files.map(({ sourceId, stored }) => [sourceId, new Map(stored.map(at => [at.rank, at]))]));
  const originals = new Map<FileFacts, StoredAttachment>();
  const lists = files.map(({ sourceId, stored }) => ({ sourceId, items: listFiles(stored) }));
  const ids = new Map<FileFacts, string>();
  const list = attachmentsInForce(lists, edited).map(({ id, content, ...told }): FileToWrite => {
    const isAdded = typeof content === 'string';
    const facts = isAdded ? compact({ ...told, bytes: binaries.get(content) }) : told;
    ids.set(facts, id);
    if (isAdded) return facts;
    const original = places.get(content.sourceId)?.get(content.rank);
    if (original) originals.set(facts, original);
    return facts;
  });

  const kept = new Set(originals.values());
  const [removed, unlisted] = [[] as StoredAttachment[], [] as TreePair[]];
  for (const file of files.flatMap(({ stored }) => stored).filter(file => !kept.has(file))) {
    if (embeddedStream(file.specification)) removed.push(file);
    // The user has never seen it in the list, and so has not removed it.
    else unlisted.push([keyLike(file.key, file.keyText), file.value]);
  }
  dropRemoved(out, removed, kept);
  setFiles(out, unlisted);
  const keys = layout ? writePortfolio(out, list, layout, originals) : writeAttachments(out, list, { originals });

  const newKeys = new Map(Array.from(originals, ([file, original]) => [original, keys.get(file)]));
  for (const { copy, stored } of files) {
    const renamed = stored.flatMap(file => {
      const key = newKeys.get(file);
      return key && keyBytes(key) !== keyBytes(file.key) ? [[keyBytes(file.key), key] as const] : [];
    });
    followKeys(copy, new Map(renamed));
  }
  return new Map(Array.from(keys, ([file, key]) => [ids.get(file) ?? '', key]));
}

function dropRemoved(out: PDFDocument, removed: readonly StoredAttachment[], kept: ReadonlySet<StoredAttachment>) {
  // Two entries may have one object.
  const staying = new Set(Array.from(kept, ({ specification }) => specification));
  const going = removed.filter(({ specification }) => !staying.has(specification));
  const specifications = new Set<PDFObject | undefined>(going.map(({ specification }) => specification));
  setList(
    out.catalog,
    'AF',
    itemsAt(out.catalog, 'AF').filter(entry => !specifications.has(out.context.lookup(entry))),
  );
  // Tags and pages may name it too. Only a comment keeps it: the user still sees it there.
  const ofComments = new Set(filesOfComments(out.getPages()));
  for (const { value } of going) if (value instanceof PDFRef && !ofComments.has(value)) out.context.delete(value);
}
