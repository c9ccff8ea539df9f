import { layoutRich, type RichLine } from '../../comments/text/richLayout';
import { lettersOf } from '../../pdfFonts/fontPieces';
import type { NamingText } from './report';

export interface TextLook {
  size: number;
  bold?: boolean | undefined;
}

const lineOf = (text: string, { size, bold = false }: TextLook) =>
  layoutRich([{ text }], size, { family: 'helvetica', bold })[0] as RichLine;

/** In one line of that width, where need be with "…". */
export function fitText(text: string | NamingText, look: TextLook, width: number): RichLine {
  const { textOf, name } = typeof text === 'string' ? { textOf: (all: string) => all, name: text } : text;
  const letters = lettersOf(name.replace(/\s+/g, ' ').trim());
  const cut = (length: number) =>
    lineOf(textOf(letters.slice(0, length).join('') + (length < letters.length ? '…' : '')), look);
  const whole = cut(letters.length);
  if (whole.width <= width) return whole;
  let [fits, tooMany] = [1, letters.length];
  while (tooMany - fits > 1) {
    const middle = (fits + tooMany) >> 1;
    if (cut(middle).width <= width) fits = middle;
    else tooMany = middle;
  }
  return cut(fits);
}
