import { latin1Bytes } from '../../pdf/strings';

/** What the writer and the reader have both seen before the first byte ([MS-OXRTFCP] 2.1.2.1). */
const DICTIONARY = latin1Bytes(
  [
    '{\\rtf1\\ansi\\mac\\deff0\\deftab720{\\fonttbl;}{\\f0\\fnil \\froman \\fswiss \\fmodern \\fscript \\fdecor ',
    'MS Sans SerifSymbolArialTimes New RomanCourier{\\colortbl\\red0\\green0\\blue0\r\n\\par \\pard\\plain',
    '\\f0\\fs20\\b\\i\\u\\tab\\tx',
  ].join(''),
);
const HEADER_SIZE = 16;
const WINDOW = 4096;
const UNCOMPRESSED = 0x414c454d;

/** The rich text of an Outlook message as it is stored. Of one that is cut off, what is there. */
export function decompressRtf(stored: Uint8Array): Uint8Array {
  if (stored.length < HEADER_SIZE) return new Uint8Array();
  const header = new DataView(stored.buffer, stored.byteOffset, HEADER_SIZE);
  if (header.getUint32(8, true) === UNCOMPRESSED) return stored.subarray(HEADER_SIZE);

  // Two bytes stand for 17 at most.
  const out = new Uint8Array(Math.min(header.getUint32(4, true), 9 * stored.length));
  const window = new Uint8Array(WINDOW);
  window.set(DICTIONARY);
  let [length, windowAt, at] = [0, DICTIONARY.length, HEADER_SIZE];
  const put = (byte: number) => {
    out[length++] = byte;
    window[windowAt] = byte;
    windowAt = (windowAt + 1) % WINDOW;
  };
  while (at < stored.length && length < out.length) {
    const flags = stored[at++] as number;
    for (let bit = 0; bit < 8 && at < stored.length; bit++) {
      if (!((flags >> bit) & 1)) {
        put(stored[at++] as number);
        continue;
      }
      const reference = ((stored[at] as number) << 8) | (stored[at + 1] ?? 0);
      at += 2;
      const from = reference >> 4;
      if (from === windowAt) return out.subarray(0, length);
      for (let count = 0; count < (reference & 15) + 2; count++) put(window[(from + count) % WINDOW] as number);
    }
  }
  return out.subarray(0, length);
}
