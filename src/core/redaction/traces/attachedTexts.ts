import { embeddedStream, readAttachments, storedAttachments } from '../../attachments/readAttachments';
import { asText, entriesOf, infoOf } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFDocument } from '../../pdf/pdflib';
import { hasPdfHeader } from '../../pdf/version';
import { linesOfText } from '../../text/plainText';
import { salvageWholeText } from '../../text/readPageText';
import { wordsOfFile } from './wordsOfFile';

/** Of packed bytes: a larger file would hold up all that waits for the search. */
const MOST_BYTES = 32 * 1024 ** 2;

async function textOf(bytes: Uint8Array) {
  if (!hasPdfHeader(bytes)) return wordsOfFile(bytes);
  const doc = await openPdf(bytes);
  const properties = entriesOf(infoOf(doc)).map(([, value]) => asText(doc.context.lookup(value)) ?? '');
  return [...properties, ...doc.getPages().flatMap(page => linesOfText(salvageWholeText(page)))].join('\n');
}

/** What the attached files of a document say, as far as that can be read. */
export async function attachedTexts(doc: PDFDocument) {
  const said: { name: string; text: string }[] = [];
  let { length: unread } = storedAttachments(doc).filter(({ specification }) => embeddedStream(specification));
  try {
    const isWanted = (size = 0) => size <= MOST_BYTES;
    for (const { name, bytes } of readAttachments(doc, file =>
      isWanted(embeddedStream(file.specification)?.getContentsSize()),
    )) {
      const text = await textOf(bytes).catch(() => '');
      if (!text.trim()) continue;
      said.push({ name, text });
      unread--;
    }
  } catch {
    // They have a password of their own.
  }
  return { said, areUnread: unread > 0 };
}
