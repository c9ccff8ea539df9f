import { LANGUAGE_FILES } from '../../../bridge/ocrLanguages';
import { languageFile } from '../../../core/ocr/trainedData';
import { joinBytes } from '../../../shared/joinBytes';

/** The largest known ones have 40 MB. A file of the user's own may unfold to anything. */
const MOST_BYTES = 200 * 1024 * 1024;

/** The unpacked data of a language, be it the program's or added by the user. */
export async function loadLanguage(code: string): Promise<Uint8Array> {
  const response = await fetch(`${location.origin}/${LANGUAGE_FILES}/${languageFile(code)}`);
  if (!response.ok) throw new Error(`the data of the language ${code} is missing`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  // A server may have the browser unpack it.
  return bytes[0] === 0x1f && bytes[1] === 0x8b ? unpack(bytes) : bytes;
}

async function unpack(bytes: Uint8Array<ArrayBuffer>) {
  const parts: Uint8Array[] = [];
  let length = 0;
  const reader = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip')).getReader();
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    length += part.value.length;
    if (length > MOST_BYTES) throw new Error('the data of the language is too large');
    parts.push(part.value);
  }
  return joinBytes(parts);
}
