import { type FileFacts, FOLDER_FIELD, freeNames } from '../document/attachment';
import { t } from '../i18n';
import { dateString } from '../pdf/dates';
import {
  asRef,
  asText,
  deleteEntries,
  dictAt,
  ensureDict,
  itemsAt,
  setEntries,
  setEntry,
  setList,
  textAt,
} from '../pdf/objects';
import type { PDFContext, PDFDict, PDFDocument, PDFObject } from '../pdf/pdflib';
import { hexText, textString } from '../pdf/textString';
import { keyLike, namePairs, type TreePair, writeNameTree } from '../pdf/trees';
import { itemValues, type StoredAttachment, withoutFolder } from './readAttachments';

/** Only a file that is among the `originals` needs no bytes. */
export type FileToWrite = FileFacts & { bytes?: Uint8Array };

export interface AttachmentOptions {
  /** The key of a file in the tree, from the one that it would have: its name, or the key that it came with. */
  keyOf?(attachment: FileFacts, usual: string): string;
  /** A value for a portfolio's column as it is written, if it is. */
  itemOf?(key: string, value: string | number): PDFObject | undefined;
  /** The objects that files came with. They are used again, and so keep all that we don't read. */
  originals?: ReadonlyMap<FileFacts, StoredAttachment>;
}

/** Adds them to those that the document has, and gives their keys. Files of one name are all kept. */
export function writeAttachments(
  out: PDFDocument,
  attachments: readonly FileToWrite[],
  options: AttachmentOptions = {},
) {
  const { catalog, context } = out;
  const { keyOf, itemOf, originals } = options;
  const keys = new Map<FileFacts, PDFObject>();
  if (attachments.length === 0) return keys;

  const names = ensureDict(catalog, 'Names');
  const pairs: TreePair[] = namePairs(dictAt(names, 'EmbeddedFiles'));
  const freeKey = freeNames(pairs.map(([key]) => asText(key) ?? ''));
  const model = pairs[0]?.[0] ?? [...(originals?.values() ?? [])][0]?.key;
  const associated = itemsAt(catalog, 'AF');
  const written = new Set<PDFDict>();

  for (const attachment of attachments) {
    const { name, description } = attachment;
    const original = originals?.get(attachment);
    // Two entries may share one, of which only one has been changed.
    const isShared = !!original && written.has(original.specification);
    const specification = isShared
      ? original.specification.clone()
      : (original?.specification ?? newSpecification(context, attachment));
    written.add(specification);
    if (name !== original?.name) {
      deleteEntries(specification, 'DOS', 'Mac', 'Unix');
      setEntries(specification, { F: textString(name), UF: hexText(name) });
    }
    if (description !== textAt(specification, 'Desc')) {
      setEntry(specification, 'Desc', description ? hexText(description) : undefined);
    }
    writeItem(specification, attachment, itemOf);

    const ref = (!isShared && asRef(original?.value)) || context.register(specification);
    const usual = name === original?.name ? withoutFolder(original.keyText) : name;
    const keyText = freeKey(keyOf?.(attachment, usual) ?? usual);
    // Links to a file name it by the bytes of its key.
    const key = keyLike(original?.key ?? model, keyText);
    keys.set(attachment, key);
    pairs.push([key, ref]);
    if (!original) associated.push(ref);
  }
  writeNameTree(names, 'EmbeddedFiles', pairs);
  setList(catalog, 'AF', associated);
  return keys;
}

/** A document that is split into hundreds of files compresses each of its attachments once. */
const compressed = new WeakMap<Uint8Array, Uint8Array>();

function newSpecification(context: PDFContext, file: FileToWrite): PDFDict {
  const { name, bytes, mimeType, created, modified } = file;
  if (!bytes) throw new Error(t('La pièce jointe « {name} » est illisible : retirez-la du document.', { name }));
  const date = (iso = '') => dateString(new Date(Number.isNaN(Date.parse(iso)) ? Date.now() : iso));
  const Params = { Size: bytes.length, CreationDate: date(created), ModDate: date(modified) };
  const entries = { Type: 'EmbeddedFile', Params };
  const known = compressed.get(bytes);
  const stream = known
    ? context.stream(known, { ...entries, Filter: 'FlateDecode' })
    : context.flateStream(bytes, entries);
  compressed.set(bytes, stream.getContents());
  setEntry(stream.dict, 'Subtype', mimeType || 'application/octet-stream');
  const ref = context.register(stream);
  return context.obj({ Type: 'Filespec', EF: { F: ref, UF: ref }, AFRelationship: 'Unspecified' });
}

/** Values that have not changed stay as they are stored. */
function writeItem(specification: PDFDict, { folder, values = {} }: FileFacts, itemOf: AttachmentOptions['itemOf']) {
  const item = dictAt(specification, 'CI')?.clone() ?? specification.context.obj({});
  const before = itemValues(item);
  setEntries(item, { Type: 'CollectionItem', [FOLDER_FIELD]: folder ? hexText(folder) : undefined });
  for (const key of before.keys()) if (!Object.hasOwn(values, key)) deleteEntries(item, key);
  for (const [key, value] of Object.entries(values)) {
    if (key !== 'Type' && key !== FOLDER_FIELD && value !== before.get(key)) setEntry(item, key, itemOf?.(key, value));
  }
  setEntry(specification, 'CI', item.keys().length > 1 ? item : undefined);
}
