import { drawnText, fontPieces } from '../pdfFonts/fontPieces';
import { isWinAnsi } from '../pdfFonts/winAnsi';
import type { ForeignLetters, LetterFont } from './systemFonts';

export interface StyledText {
  text: string;
  font: Pick<LetterFont, 'bold' | 'italic'>;
}

/** What the texts show that no standard font has. */
export function foreignLetters(texts: readonly StyledText[]): ForeignLetters[] {
  const styles = [false, true].flatMap(bold => [false, true].map(italic => ({ bold, italic })));
  return styles.flatMap(style => {
    const letters = texts
      .filter(({ font }) => font.bold === style.bold && font.italic === style.italic)
      .flatMap(({ text }) => fontPieces(drawnText(text)).flatMap(piece => (piece.foreign ? [...piece.text] : [])));
    const foreign = new Set(letters.filter(letter => !isWinAnsi(letter) && !INVISIBLE.test(letter)));
    return foreign.size ? [{ ...style, letters: [...foreign].join('') }] : [];
  });
}

/** Line feeds and joiners among them: no font needs to have these. */
const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/u;
