import { joinBytes } from '../../shared/joinBytes';
import { mendPageTree } from './mendPageTree';
import { mendParser, mendStreamLengths } from './mendParser';
import { PDFDocument } from './pdflib';
import { latin1 } from './strings';

const HEADER = new TextEncoder().encode('%PDF-1.4\n');

mendParser();

/** Opens a file as other readers do. Many encrypted files open freely: their password is the empty one. */
export async function openPdf(bytes: Uint8Array, password = ''): Promise<PDFDocument> {
  const file = hasHeader(bytes) ? bytes : joinBytes([HEADER, bytes]);
  const load = (password: string) =>
    PDFDocument.load(file, { password, updateMetadata: false, preserveXFA: true, parseSpeed: Infinity });

  // The library takes a character for a byte, also where the first form of AES-256 wants UTF-8.
  const inUtf8 = latin1(new TextEncoder().encode(password));
  const doc = await load(password).catch(error => (inUtf8 === password ? Promise.reject(error) : load(inUtf8)));
  mendStreamLengths(doc.context);
  mendPageTree(doc);
  return doc;
}

/** The library needs one, but no offsets: it reads the objects as they come. */
const hasHeader = (bytes: Uint8Array) => latin1(bytes.subarray(0, 1024)).includes('%PDF-');
