// The embedded files of a document (ISO 32000-2, 7.11.4) and the folders of a portfolio (12.3.5).
import { compact } from '../../shared/compact';
import { t } from '../i18n';
import { isoFromPdfDate } from '../pdf/dates';
import {
  asDict,
  asNumber,
  asText,
  dictAt,
  entriesOf,
  nameAt,
  numberAt,
  objectAt,
  streamAt,
  textAt,
} from '../pdf/objects';
import { hasLockedAttachments } from '../pdf/openPdf';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streamBytes';
import { namePairs } from '../pdf/trees';
import { PasswordError } from '../protection/passwordError';
import { type Attachment, childPath, FOLDER_FIELD } from './attachment';

/** The key of a file in a folder begins with the folder's number: "<3>devis.pdf". */
const FOLDER_KEY = /^<(\d{1,9})>/;

export const withoutFolder = (key: string) => key.replace(FOLDER_KEY, '');

const MAX_FOLDER_DEPTH = 32;

type Holder = { catalog: PDFDict };

/** A pair of the tree of embedded files. */
export interface StoredAttachment {
  key: PDFObject | undefined;
  keyText: string;
  /** The file specification as stored, and the dictionary that it is. */
  value: PDFObject;
  specification: PDFDict;
  name: string;
  folder?: string;
}

/** Malformed entries and files that can't be decoded are left out. */
export function readAttachments(doc: PDFDocument): Attachment[] {
  if (hasLockedAttachments(doc)) throw new PasswordError();
  return storedAttachments(doc).flatMap(stored => readAttachment(stored) ?? []);
}

export function storedAttachments({ catalog }: Holder): StoredAttachment[] {
  const folders = readFolderPaths({ catalog });
  return namePairs(dictAt(dictAt(catalog, 'Names'), 'EmbeddedFiles')).flatMap(([key, value, rank = 0]) => {
    const specification = asDict(catalog.context.lookup(value));
    if (!specification) return [];
    const keyText = asText(key) ?? t('fichier {x}', { x: rank + 1 });
    const inTree = folders.get(Number(FOLDER_KEY.exec(keyText)?.[1]));
    const folder = (inTree ?? textAt(dictAt(specification, 'CI'), FOLDER_FIELD)) || undefined;
    const name = fileNameOf(specification) ?? (inTree === undefined ? keyText : withoutFolder(keyText));
    return [{ key, keyText, value, specification, name, folder }];
  });
}

export const fileNameOf = (specification: PDFDict) => textAt(specification, 'UF') || textAt(specification, 'F');

export function embeddedStream(specification: PDFDict | undefined) {
  const streams = dictAt(specification, 'EF');
  return streamAt(streams, 'UF') ?? streamAt(streams, 'F');
}

/** Some writers escape its slash twice. */
export const mimeTypeOf = ({ dict }: PDFStream) => nameAt(dict, 'Subtype')?.replace(/#2f/gi, '/');

export function readAttachment({ specification, name, folder }: StoredAttachment): Attachment | undefined {
  const stream = embeddedStream(specification);
  const bytes = readableBytes(stream);
  if (!stream || !bytes) return undefined;
  const parameters = dictAt(stream.dict, 'Params');
  const values = itemValues(dictAt(specification, 'CI'));
  return compact({
    name,
    // Uncompressed, they would be a view of the whole PDF.
    bytes: bytes === stream.getContents() ? bytes.slice() : bytes,
    description: textAt(specification, 'Desc'),
    mimeType: mimeTypeOf(stream),
    folder,
    modified: isoFromPdfDate(textAt(parameters, 'ModDate')),
    created: isoFromPdfDate(textAt(parameters, 'CreationDate')),
    compressedSize: stream.getContentsSize(),
    values: values.size ? Object.fromEntries(values) : undefined,
  });
}

export function itemValue(entry: PDFObject | undefined): string | number | undefined {
  const value = asDict(entry) ? objectAt(asDict(entry), 'D') : entry;
  return asNumber(value) ?? asText(value);
}

/** What a collection item says in the portfolio's own columns. */
export const itemValues = (item: PDFDict | undefined) =>
  new Map(
    entriesOf(item).flatMap(([key, entry]) => {
      const value = key === FOLDER_FIELD || key === 'Type' ? undefined : itemValue(entry);
      return value === undefined ? [] : [[key, value] as const];
    }),
  );

/** Each folder with its path, before its children; that of the root is empty. */
export function readFolders({ catalog }: Holder): Map<PDFDict, string> {
  const root = dictAt(dictAt(catalog, 'Collection'), 'Folders');
  const folders = new Map(root ? [[root, '']] : []);
  const waiting = [{ folder: dictAt(root, 'Child'), parentPath: '', depth: 1 }];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { folder, parentPath, depth } = next;
    if (!folder || folders.has(folder) || depth >= MAX_FOLDER_DEPTH) continue;
    const path = childPath(
      parentPath,
      textAt(folder, 'Name')
        ?.replace(/[\\/]+/g, '-')
        .trim() || t('Dossier'),
    );
    folders.set(folder, path);
    waiting.push({ ...next, folder: dictAt(folder, 'Next') });
    waiting.push({ folder: dictAt(folder, 'Child'), parentPath: path, depth: depth + 1 });
  }
  return folders;
}

/** By their numbers. */
export function readFolderPaths(doc: Holder): Map<number, string> {
  const paths = new Map<number, string>();
  for (const [folder, path] of readFolders(doc)) {
    const number = numberAt(folder, 'ID') ?? -1;
    if (Number.isInteger(number) && number >= 0 && !paths.has(number)) paths.set(number, path);
  }
  return paths;
}
