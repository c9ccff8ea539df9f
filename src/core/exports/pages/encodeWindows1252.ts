const BYTES = new Map(
  Array.from(new TextDecoder('windows-1252').decode(Uint8Array.from({ length: 256 }, (_, byte) => byte)))
    .map((character, byte) => [character, byte] as const)
    // These codes stand for nothing.
    .filter(([character]) => !/[\x80-\x9f]/.test(character)),
);

/** For programs of some age. What the code page lacks becomes "?", and is counted. */
export function encodeWindows1252(text: string): { bytes: Uint8Array<ArrayBuffer>; lost: number } {
  const characters = Array.from(text.normalize('NFC'));
  let lost = 0;
  const bytes = Uint8Array.from(characters, character => {
    const byte = BYTES.get(character);
    if (byte === undefined) lost++;
    return byte ?? 0x3f;
  });
  return { bytes, lost };
}
