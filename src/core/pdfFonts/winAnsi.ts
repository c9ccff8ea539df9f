/** What Windows-1252 has from 0x80 to 0x9F. */
const WIN_ANSI_EXTRA = '€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ';

/** What the standard fonts can write, for the brackets of a pattern. */
export const WIN_ANSI = ` -~\\xa0-\\xff${WIN_ANSI_EXTRA}`;

const ONE_WIN_ANSI = new RegExp(`^[${WIN_ANSI}]$`, 'u');

/** Whether the standard fonts can write this one character. */
export const isWinAnsi = (character: string) => ONE_WIN_ANSI.test(character);

/** The text as the standard fonts can write it: line feeds stay, a tab becomes a space, what they lack "?". */
export const toWinAnsi = (text: string) =>
  Array.from(text, character => {
    if (character === '\n' || isWinAnsi(character)) return character;
    return character === '\t' ? ' ' : '?';
  }).join('');
