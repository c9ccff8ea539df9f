/** The encoding of a text by its mark, or by the zeros that Latin letters have in UTF-16; nothing when it shows neither. */
export function encodingOf([first, second, third]: Uint8Array) {
  if ((first === 0xff && second === 0xfe) || (first && second === 0)) return 'utf-16le';
  if ((first === 0xfe && second === 0xff) || (first === 0 && second)) return 'utf-16be';
  return first === 0xef && second === 0xbb && third === 0xbf ? 'utf-8' : undefined;
}
