/** What Windows-1252 has from 0x80 to 0x9F. */
const WIN_ANSI_EXTRA = '€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ';

/** Whether the standard fonts can write this one character. */
export function isWinAnsi(character: string): boolean {
  const code = character.codePointAt(0) ?? 0;
  return (
    (code >= 32 && code <= 126) || (code >= 160 && code <= 255) || (code > 255 && WIN_ANSI_EXTRA.includes(character))
  );
}

/** The text as the standard fonts can write it: line feeds stay, a tab becomes a space, what they lack "?". */
export const toWinAnsi = (text: string) =>
  Array.from(text, character => {
    if (character === '\n' || isWinAnsi(character)) return character;
    return character === '\t' ? ' ' : '?';
  }).join('');

/** What a writer hands to a standard font, and so what is measured. */
export const sanitizeText = toWinAnsi;
