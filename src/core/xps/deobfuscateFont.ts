import { fromHex } from '../pdf/strings';

const GUID = /([\da-f]{8})-?([\da-f]{4})-?([\da-f]{4})-?([\da-f]{4})-?([\da-f]{12})/i;
const HIDDEN_BYTES = 32;

/** XPS hides the beginning of its fonts with the GUID that they are named after. */
export function deobfuscateFont(bytes: Uint8Array, fileName: string): Uint8Array {
  const [guid, ...groups] = GUID.exec(fileName) ?? [];
  if (!guid) return bytes;
  const key = fromHex(groups.join('')).reverse();
  const font = bytes.slice();
  for (let at = 0; at < Math.min(HIDDEN_BYTES, font.length); at++) {
    font[at] = (font[at] as number) ^ (key[at % key.length] as number);
  }
  return font;
}
