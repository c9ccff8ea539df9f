import { embeddedStream, fileNameOf, storedAttachments } from '../../attachments/readAttachments';
import { allDicts } from '../../pdf/cleanup';
import { asText, entriesOf, infoOf } from '../../pdf/objects';
import { openPdf, requireAttachments } from '../../pdf/openPdf';
import type { PDFDocument, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { hasPdfHeader } from '../../pdf/version';
import { linesOfText } from '../../text/plainText';
import { salvageWholeText } from '../../text/readPageText';
import { wordsOfFile } from './wordsOfFile';

/** Of packed bytes: a larger file would hold up all that waits for the search. */
const MOST_BYTES = 32 * 1024 ** 2;
/** A file of a few kilobytes can unfold to any size. */
const MOST_UNPACKED = 1024 ** 3;

async function textOf(bytes: Uint8Array) {
  if (!hasPdfHeader(bytes)) return wordsOfFile(bytes);
  const doc = await openPdf(bytes);
  const properties = entriesOf(infoOf(doc)).map(([, value]) => asText(doc.context.lookup(value)) ?? '');
  return [...properties, ...doc.getPages().flatMap(page => linesOfText(salvageWholeText(page)))].join('\n');
}

/** Each embedded file once, with its name: those of the document, and those that hang on a comment or another part. */
function embeddedFiles(doc: PDFDocument) {
  const files = new Map<PDFStream, string>();
  const named = storedAttachments(doc).map(({ specification, name }) => ({ specification, name }));
  const others = allDicts(doc).map(specification => ({ specification, name: fileNameOf(specification) ?? '' }));
  for (const { specification, name } of [...named, ...others]) {
    const stream = embeddedStream(specification);
    if (stream && !files.has(stream)) files.set(stream, name);
  }
  return files;
}

/** What the attached files of a document say, as far as that can be read. */
export async function attachedTexts(doc: PDFDocument) {
  const said: { name: string; text: string }[] = [];
  const files = embeddedFiles(doc);
  try {
    if (files.size) requireAttachments(doc);
    for (const [stream, name] of files) {
      const bytes = stream.getContentsSize() <= MOST_BYTES && readableBytes(stream, MOST_UNPACKED);
      const text = bytes ? await textOf(bytes).catch(() => '') : '';
      if (text.trim()) said.push({ name, text });
    }
  } catch {
    // They have a password of their own.
  }
  return { said, areUnread: said.length < files.size };
}
