import { standardFont, standardTextWidth } from './standardFonts';
import { isWinAnsi } from './winAnsi';

const HELVETICA = standardFont({ family: 'helvetica', bold: false, italic: false });
const USUAL_WIDTH = 556;

const widths = new Map<string, number>();

/** In thousandths of its size. */
export function helveticaWidth(text: string) {
  let sum = 0;
  for (const character of text) {
    const known = widths.get(character);
    const width = known ?? ((isWinAnsi(character) && standardTextWidth(HELVETICA, character, 1000)) || USUAL_WIDTH);
    if (!known) widths.set(character, width);
    sum += width;
  }
  return sum;
}
