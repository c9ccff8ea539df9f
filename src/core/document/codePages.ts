/** Names of encodings that are not "windows-" and their number. */
const LABELS = new Map([
  [0, 'windows-1252'],
  [866, 'ibm866'],
  [932, 'shift_jis'],
  [936, 'gb18030'],
  [949, 'euc-kr'],
  [950, 'big5'],
  [1200, 'utf-16le'],
  [1201, 'utf-16be'],
  [10000, 'macintosh'],
  [20866, 'koi8-r'],
  [21866, 'koi8-u'],
  [20932, 'euc-jp'],
  [50220, 'iso-2022-jp'],
  [50221, 'iso-2022-jp'],
  [50222, 'iso-2022-jp'],
  [51932, 'euc-jp'],
  [51936, 'gb18030'],
  [51949, 'euc-kr'],
  [52936, 'gb18030'],
  [54936, 'gb18030'],
  [65001, 'utf-8'],
]);

function labelOf(codePage: number) {
  if (codePage > 28591 && codePage <= 28605) return `iso-8859-${codePage - 28590}`;
  return LABELS.get(codePage) ?? `windows-${codePage}`;
}

/** Node.js takes Windows-1252 for Latin-1, where "€" and "’" are controls, unless more may follow. */
export const decodeWindows = (bytes: Uint8Array) => new TextDecoder('windows-1252').decode(bytes, { stream: true });

/** By the number that Windows gives to an encoding; as Western European text when it is unknown. */
export function decoderFor(codePage: number): { decode(bytes: Uint8Array): string } {
  const label = labelOf(codePage);
  if (label !== 'windows-1252') {
    try {
      return new TextDecoder(label);
    } catch {
      // No such encoding.
    }
  }
  return { decode: decodeWindows };
}
