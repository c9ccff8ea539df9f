// The embedded files of a document (ISO 32000-2, 7.11.4) and the folders of a portfolio (12.3.5).
import { compact } from '../../shared/compact';
import { plainName } from '../../shared/plainName';
import { childPath, type EmbeddedFile, type FileFacts, FOLDER_FIELD } from '../document/attachment';
import { t } from '../i18n';
import { isoFromPdfDate } from '../pdf/dates';
import type { Pause } from '../pdf/file/readFile';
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
import { requireAttachments } from '../pdf/openPdf';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../pdf/pdflib';
import { readableBytes, streamBeginning } from '../pdf/streams/streamBytes';
import { namePairs } from '../pdf/trees';

/** The key of a file in a folder begins with the folder's number: "<3>devis.pdf". */
const FOLDER_KEY = /^<(\d{1,9})>/;

export const withoutFolder = (key: string) => key.replace(FOLDER_KEY, '');

const MAX_FOLDER_DEPTH = 32;

type Holder = { catalog: PDFDict };

/** A pair of the tree of embedded files. */
export interface StoredAttachment {
  /** Its place in the tree, from 0. */
  rank: number;
  key: PDFObject | undefined;
  keyText: string;
  /** The file specification as stored, and the dictionary that it is. */
  value: PDFObject;
  specification: PDFDict;
  name: string;
  folder?: string;
}

export function storedAttachments({ catalog }: Holder): StoredAttachment[] {
  const folders = readFolderPaths({ catalog });
  return namePairs(dictAt(dictAt(catalog, 'Names'), 'EmbeddedFiles')).flatMap(([key, value, rankInNode = 0], rank) => {
    const specification = asDict(catalog.context.lookup(value));
    if (!specification) return [];
    const keyText = asText(key) ?? t('fichier {x}', { x: rankInNode + 1 });
    const inTree = folders.get(Number(FOLDER_KEY.exec(keyText)?.[1]));
    const folder = (inTree ?? textAt(dictAt(specification, 'CI'), FOLDER_FIELD)) || undefined;
    const name = fileNameOf(specification) ?? plainName(inTree === undefined ? keyText : withoutFolder(keyText));
    return [{ rank, key, keyText, value, specification, name, folder }];
  });
}

export function fileNameOf(specification: PDFDict) {
  const name = textAt(specification, 'UF') || textAt(specification, 'F');
  return name && plainName(name);
}

export function embeddedStream(specification: PDFDict | undefined) {
  const streams = dictAt(specification, 'EF');
  return streamAt(streams, 'UF') ?? streamAt(streams, 'F');
}

/** Some writers escape the slash of a type twice. */
export const mimeTypeOf = ({ dict }: PDFStream) => nameAt(dict, 'Subtype')?.replace(/#2f/gi, '/');

/** As its file tells it. */
export function toldSize({ dict }: PDFStream) {
  const size = numberAt(dictAt(dict, 'Params'), 'Size') ?? -1;
  return Number.isSafeInteger(size) && size >= 0 ? size : undefined;
}

/** Of files that do not tell their sizes, so much is decoded to find out, in bytes: a list must not hold up the page. */
const MOST_PACKED = 4 * 1024 ** 2;
const MOST_UNPACKED = 32 * 1024 ** 2;

function sizeOf(stream: PDFStream, budget: { left: number }) {
  const told = toldSize(stream);
  if (told !== undefined) return told;
  budget.left -= stream.getContentsSize();
  return budget.left > 0 ? readableBytes(stream, MOST_UNPACKED)?.length : undefined;
}

/** Nothing for an entry that has no file. */
function factsOf(
  { specification, name, folder }: StoredAttachment,
  budget = { left: MOST_PACKED },
): FileFacts | undefined {
  const stream = embeddedStream(specification);
  if (!stream) return undefined;
  const parameters = dictAt(stream.dict, 'Params');
  const values = itemValues(dictAt(specification, 'CI'));
  return compact({
    name,
    description: textAt(specification, 'Desc'),
    mimeType: mimeTypeOf(stream),
    folder,
    modified: isoFromPdfDate(textAt(parameters, 'ModDate')),
    created: isoFromPdfDate(textAt(parameters, 'CreationDate')),
    size: sizeOf(stream, budget),
    compressedSize: stream.getContentsSize(),
    values: values.size ? Object.fromEntries(values) : undefined,
  });
}

export type ListedFile = FileFacts & { rank: number };

/** Without their bytes, and so without a password. */
export function listFiles(stored: readonly StoredAttachment[]): ListedFile[] {
  const budget = { left: MOST_PACKED };
  return stored.flatMap(file => {
    const facts = factsOf(file, budget);
    return facts ? { ...facts, rank: file.rank } : [];
  });
}

/** A file of a few kilobytes can unfold to any size. */
const MOST_BYTES = 1024 ** 3;

/** Of an entry in the document's tree; nothing when they are damaged. */
export function storedBytes(doc: PDFDocument, { specification }: StoredAttachment): Uint8Array | undefined {
  requireAttachments(doc);
  const stream = embeddedStream(specification);
  const bytes = readableBytes(stream, MOST_BYTES);
  // Uncompressed, they would be a view of the whole PDF.
  return bytes === stream?.getContents() ? bytes?.slice() : bytes;
}

/** As `storedBytes`, but no more than `length` of them, with pauses. */
export async function storedBeginning(
  doc: PDFDocument,
  { specification }: StoredAttachment,
  length: number,
  pause: Pause,
): Promise<Uint8Array | undefined> {
  requireAttachments(doc);
  const stream = embeddedStream(specification);
  const bytes = stream && (await streamBeginning(stream, length, pause).catch(() => undefined));
  return bytes?.buffer === stream?.getContents().buffer ? bytes?.slice() : bytes;
}

/** All files with their bytes, but for the damaged ones. */
export const readAttachments = (doc: PDFDocument, isWanted: (file: StoredAttachment) => boolean = () => true) =>
  storedAttachments(doc)
    .filter(isWanted)
    .flatMap((stored): EmbeddedFile[] => {
      const [facts, bytes] = [factsOf(stored), storedBytes(doc, stored)];
      return facts && bytes ? [{ ...facts, bytes }] : [];
    });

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
