import { type UnzipFileInfo, unzipSync } from 'fflate';
import { embeddedStream, fileNameOf, storedAttachments } from '../../attachments/readAttachments';
import { fileType } from '../../creation/fileType';
import { readEmail } from '../../mail/readEmail';
import { allWordsOfXmp } from '../../metadata/wordsOfXmp';
import { allDicts } from '../../pdf/cleanup';
import { asText, entriesOf, infoOf } from '../../pdf/objects';
import { openPdf, requireAttachments } from '../../pdf/openPdf';
import type { PDFDocument, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { hasPdfHeader } from '../../pdf/version';
import { textsInObjects } from './textsInObjects';
import { textsOfPages } from './textsOfPages';
import { isZip, wordsOfFile, wordsOfMarkup } from './wordsOfFile';

/** Of packed bytes: a larger file would hold up all that waits for the search. */
const MOST_BYTES = 32 * 1024 ** 2;
/** A file of a few kilobytes can unfold to any size. */
const MOST_UNPACKED = 1024 ** 3;
/** Such as a letter in an archive in a mail. An archive can hold itself without end. */
const MOST_DEPTH = 3;

interface FileSaid {
  text: string;
  /** It may say more than we can read: a scan, a picture, a file with a password. */
  isUnread: boolean;
}

interface InnerFile {
  name: string;
  /** Nothing where they are too many, or damaged. */
  bytes: Uint8Array | undefined;
}

async function readFile(name: string, bytes: Uint8Array): Promise<FileSaid & { files?: readonly InnerFile[] }> {
  if (hasPdfHeader(bytes)) {
    const doc = await openPdf(bytes);
    const pages = textsOfPages(doc);
    const texts = [
      ...entriesOf(infoOf(doc)).map(([, value]) => asText(doc.context.lookup(value)) ?? ''),
      ...pages.map(({ text }) => text),
      ...Array.from(textsInObjects(doc), ({ text }) => text),
      allWordsOfXmp(doc),
    ];
    return { text: texts.join('\n'), isUnread: pages.some(({ isUnread }) => isUnread), files: embeddedFiles(doc) };
  }
  const type = fileType({ name, bytes });
  if (type === 'eml' || type === 'msg') {
    const { headers, html, attachments } = await readEmail(bytes);
    const text = [...Object.values(headers), wordsOfMarkup(html)].join('\n');
    return { text, isUnread: false, files: attachments };
  }
  if (isZip(bytes) && !type) {
    let size = 0;
    const isFile = ({ name, originalSize }: UnzipFileInfo) => {
      size += originalSize;
      if (size > MOST_UNPACKED) throw new Error('Unfolds to more than can be searched.');
      return !name.endsWith('/');
    };
    const files = Object.entries(unzipSync(bytes, { filter: isFile })).map(([name, bytes]) => ({ name, bytes }));
    return { text: '', isUnread: false, files };
  }
  const text = wordsOfFile(bytes);
  return { text, isUnread: !text.trim() };
}

/** What a file says, also in the files that lie in it. */
async function saidBy({ name, bytes }: InnerFile, depth = 0): Promise<FileSaid> {
  const unread = { text: '', isUnread: true };
  if (!bytes || depth > MOST_DEPTH) return unread;
  const { text, isUnread, files = [] } = await readFile(name, bytes).catch(() => ({ ...unread, files: [] }));
  const said = { texts: [text], isUnread };
  for (const file of files) {
    const inner = await saidBy(file, depth + 1);
    said.texts.push(file.name, inner.text);
    said.isUnread ||= inner.isUnread;
  }
  return { text: said.texts.join('\n'), isUnread: said.isUnread };
}

/** Each embedded file once: those of the document, and those that hang on a comment or another part. */
function embeddedFiles(doc: PDFDocument): InnerFile[] {
  const files = new Map<PDFStream, string>();
  const named = storedAttachments(doc).map(({ specification, name }) => ({ specification, name }));
  const others = allDicts(doc).map(specification => ({ specification, name: fileNameOf(specification) ?? '' }));
  for (const { specification, name } of [...named, ...others]) {
    const stream = embeddedStream(specification);
    if (stream && !files.has(stream)) files.set(stream, name);
  }
  // They may have a password of their own.
  const canRead = files.size > 0 && hasOpenAttachments(doc);
  return Array.from(files, ([stream, name]) => ({
    name,
    // Unpacked one after the other.
    get bytes() {
      const isShort = canRead && stream.getContentsSize() <= MOST_BYTES;
      return isShort ? readableBytes(stream, MOST_UNPACKED) : undefined;
    },
  }));
}

function hasOpenAttachments(doc: PDFDocument) {
  try {
    requireAttachments(doc);
    return true;
  } catch {
    return false;
  }
}

/** What the attached files of a document say, as far as that can be read. */
export async function attachedTexts(doc: PDFDocument) {
  const said: { name: string; text: string }[] = [];
  let areUnread = false;
  for (const file of embeddedFiles(doc)) {
    const { text, isUnread } = await saidBy(file);
    said.push({ name: file.name, text });
    areUnread ||= isUnread;
  }
  return { said, areUnread };
}
