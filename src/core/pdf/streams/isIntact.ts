import { PDFName, PDFRawStream, type PDFStream } from '../pdflib';
import { toHex } from '../strings';
import { adler } from './deflatePart';
import { filtersOf } from './streamBytes';

const PARAMETERS = PDFName.of('DecodeParms');
/** Some programs end packed data with an empty block in place of the sum. */
const FLUSHED = '0000ffff';

/**
 * Whether decoded data are still those that were packed: the packed ones end with their sum, which no failing disk keeps
 * right. Without a sum they count as intact.
 */
export function isIntact(stream: PDFStream, decoded: Uint8Array): boolean {
  if (!(stream instanceof PDFRawStream) || filtersOf(stream.dict).join() !== 'FlateDecode') return true;
  const data = stream.getContents();
  const [method = 0, flags = 0] = data;
  const hasSum = (method & 15) === 8 && (method * 256 + flags) % 31 === 0 && !stream.dict.has(PARAMETERS);
  // Line ends may follow.
  const end = toHex(data.subarray(-8));
  return !hasSum || end.includes(FLUSHED) || end.includes(adler(decoded).toString(16).padStart(8, '0'));
}
