import { bracketedDigits } from '../../text/raisedDigits';

/** From 0x80 on. Five codes stand for nothing. */
const FROM_80 = '€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ';
const BYTES = new Map(Array.from(FROM_80, (character, index) => [character, 0x80 + index] as const));

function byteOf(character: string) {
  const code = character.codePointAt(0) as number;
  return code < 0x80 || (code >= 0xa0 && code <= 0xff) ? code : BYTES.get(character);
}

/** For programs of some age. What the code page lacks becomes "?", and is counted. */
export function encodeWindows1252(text: string): { bytes: Uint8Array<ArrayBuffer>; lost: number } {
  // What is redacted is a bar.
  const told = bracketedDigits(text).replace(/█+/g, '[…]');
  const characters = Array.from(told.normalize('NFC'));
  let lost = 0;
  const bytes = Uint8Array.from(characters, character => {
    const byte = byteOf(character);
    if (byte === undefined) lost++;
    return byte ?? 0x3f;
  });
  return { bytes, lost };
}
