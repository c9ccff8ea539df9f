import { gunzipSync } from 'fflate';
import { LANGUAGE_FILES } from '../../../bridge/ocrLanguages';
import { languageFile } from '../../../core/ocr/languages/trainedData';

/** The largest known ones have 40 MB. */
const MOST_BYTES = 200 * 1024 * 1024;

/** The unpacked data of a language, be it the program's or added by the user. */
export async function loadLanguage(code: string): Promise<Uint8Array> {
  const response = await fetch(`${location.origin}/${LANGUAGE_FILES}/${languageFile(code)}`);
  if (!response.ok) throw new Error(`the data of the language ${code} is missing`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  // A server may have the browser unpack it.
  if (bytes[0] !== 0x1f || bytes[1] !== 0x8b) return bytes;
  // A gzip file ends with its size, and never unfolds to more (RFC 1952, 2.3.1).
  const size = new DataView(bytes.buffer).getUint32(bytes.length - 4, true);
  if (size > MOST_BYTES) throw new Error(`the data of the language ${code} is too large`);
  return gunzipSync(bytes, { out: new Uint8Array(size) });
}
