// The embedded index as a file under the catalogue's /Search. It is no attachment.
import { isRecord, parseJson } from '../../shared/json';
import { embeddedStream } from '../attachments/readAttachments';
import { t } from '../i18n';
import { readEncryption } from '../pdf/encryption/encryptionInfo';
import { dictAt, dictsAt, infoOf, nameAt, setEntry, textAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { findWord } from '../pdf/strings';
import { hexText, textString } from '../pdf/textString';
import type { IndexedContent } from './embeddedIndex';

export const EMBEDDED_INDEX_NAME = 'OPdfIndex';
const FORMAT = { format: 'ostrel-index', version: 1 };

/** An index is valid as long as this is what it was written with: any program that saves the file changes it. */
export const modificationStamp = (doc: PDFDocument) => textAt(infoOf(doc), 'ModDate') ?? '';

export function writeEmbeddedIndex(
  { catalog, context }: PDFDocument,
  content: IndexedContent,
  created: string,
  stamp: string,
) {
  const json = new TextEncoder().encode(JSON.stringify({ ...FORMAT, created, stamp, content }));
  // The mark stands on the stream, whose dictionary is never compressed: a search of the bytes finds it.
  const stream = context.flateStream(json, {
    Type: 'EmbeddedFile',
    Subtype: 'application/json',
    [EMBEDDED_INDEX_NAME]: true,
    Params: { Size: json.length },
  });
  const Index = {
    Type: 'Filespec',
    F: textString('index.json'),
    UF: hexText('index.json'),
    Desc: hexText(t('Index plein texte du document (Ostrel PDF)')),
    EF: { F: context.register(stream) },
  };
  setEntry(catalog, 'Search', { Indexes: [{ Name: EMBEDDED_INDEX_NAME, Index }] });
}

export type StoredIndex =
  { kind: 'ours'; created: string; content: IndexedContent; valid: boolean } | { kind: 'other' };

/** Null when the document has none. A damaged one counts as another program's. */
export function readEmbeddedIndex(doc: PDFDocument): StoredIndex | null {
  const search = dictAt(doc.catalog, 'Search');
  if (!search) return null;
  for (const entry of dictsAt(search, 'Indexes')) {
    const bytes =
      nameAt(entry, 'Name') === EMBEDDED_INDEX_NAME && readableBytes(embeddedStream(dictAt(entry, 'Index')));
    const file = bytes && parseJson(new TextDecoder().decode(bytes));
    if (!isRecord(file) || file.format !== FORMAT.format || file.version !== FORMAT.version) continue;
    const { content, created, stamp } = file;
    if (!isContent(content)) continue;
    const valid = stamp === modificationStamp(doc) && content.pages.length === doc.getPageCount();
    return { kind: 'ours', created: typeof created === 'string' ? created : '', content, valid };
  }
  return { kind: 'other' };
}

function isContent(value: unknown): value is IndexedContent {
  if (!isRecord(value)) return false;
  const { pages, comments = [], bookmarks = [] } = value;
  const areTexts = (list: unknown) => Array.isArray(list) && list.every(text => typeof text === 'string');
  return areTexts(pages) && areTexts(comments) && Array.isArray(bookmarks) && bookmarks.every(isRecord);
}

/** Without opening the file. */
export const mayHaveEmbeddedIndex = (bytes: Uint8Array) => findWord(bytes, `/${EMBEDDED_INDEX_NAME}`) >= 0;

/** The content of a valid index of ours; null for any other file, an encrypted one included. */
export async function embeddedIndexOf(bytes: Uint8Array): Promise<IndexedContent | null> {
  const doc = mayHaveEmbeddedIndex(bytes) && (await openPdf(bytes).catch(() => undefined));
  const index = doc && !(await readEncryption(bytes)) && readEmbeddedIndex(doc);
  return index && index.kind === 'ours' && index.valid ? index.content : null;
}
