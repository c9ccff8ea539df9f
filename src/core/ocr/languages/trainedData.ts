import { isOcrCode } from './ocrLanguages';

const EXTENSION = '.traineddata.gz';

/** The name by which the engine asks for a language. */
export const languageFile = (code: string) => `${code}${EXTENSION}`;

/** The language behind such a name. */
export function codeOfLanguageFile(name: string) {
  const code = name.endsWith(EXTENSION) ? name.slice(0, -EXTENSION.length) : '';
  return isOcrCode(code) ? code : undefined;
}

/** The language of a file that the user has chosen, packed or not. */
export function ocrCodeOfFile(name: string) {
  const [, code = ''] = /^(.+)\.traineddata(?:\.gz)?$/.exec(name.trim().toLowerCase()) ?? [];
  return isOcrCode(code) ? code : undefined;
}

/** Of the parts of a language file, the one that the present engine reads with. */
const LSTM_PART = 17;
const MOST_PARTS = 64;

/**
 * What unpacked language data holds: a model that the engine can use, one of its first generation, or something else. It
 * begins with the number of its parts and, for each, where it lies; -1 for one that is missing.
 */
export function trainedDataKind(data: Uint8Array): 'lstm' | 'legacy' | 'invalid' {
  if (data.length < 12) return 'invalid';
  const view = new DataView(data.buffer, data.byteOffset, data.length);
  const count = view.getInt32(0, true);
  const header = 4 + 8 * count;
  if (count < 1 || count > MOST_PARTS || header > data.length) return 'invalid';
  const offsets = Array.from({ length: count }, (_, part) => view.getBigInt64(4 + 8 * part, true));
  if (offsets.some(offset => offset !== -1n && (offset < header || offset >= data.length))) return 'invalid';
  return (offsets[LSTM_PART] ?? -1n) === -1n ? 'legacy' : 'lstm';
}
