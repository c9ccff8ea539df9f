import { latin1Bytes } from './strings';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';
const NONE = 255;
const END = 254;
const VALUES = new Uint8Array(256).fill(NONE);
for (const [value, letter] of [...LETTERS].entries()) VALUES[letter.charCodeAt(0)] = value;
VALUES['='.charCodeAt(0)] = END;

/** The text of a mail's part, with its line breaks. What is no base64 is passed over, and of a cut text the rest is there. */
export function decodeBase64(text: Uint8Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.ceil((text.length * 3) / 4));
  let [length, bits, count] = [0, 0, 0];
  for (let at = 0; at < text.length; at++) {
    const value = VALUES[text[at] as number] as number;
    if (value === END) count = 0;
    if (value >= END) continue;
    bits = (bits << 6) | value;
    count += 6;
    if (count < 8) continue;
    count -= 8;
    bytes[length++] = bits >> count;
  }
  return bytes.slice(0, length);
}

export const base64Bytes = (text: string) => decodeBase64(latin1Bytes(text));
