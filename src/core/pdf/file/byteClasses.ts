// The classes of bytes in PDF syntax (ISO 32000-1, 7.2.2).
const WHITE = 1;
const DELIMITER = 2;

const CLASSES = new Uint8Array(256);
for (const character of '\0\t\n\f\r ') CLASSES[character.charCodeAt(0)] = WHITE;
for (const character of '()<>[]{}/%') CLASSES[character.charCodeAt(0)] = DELIMITER;

export const isWhite = (byte: number) => CLASSES[byte] === WHITE;
/** What words and names are made of. */
export const isRegular = (byte: number) => CLASSES[byte] === 0;

/** -1 for a byte that is no hexadecimal digit. */
export function hexValue(byte: number): number {
  if (byte >= 0x30 && byte <= 0x39) return byte - 0x30;
  const lowerCase = byte | 0x20;
  return lowerCase >= 0x61 && lowerCase <= 0x66 ? lowerCase - 0x57 : -1;
}
