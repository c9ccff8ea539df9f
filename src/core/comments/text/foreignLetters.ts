import type { PageRef } from '../../document/pageRef';
import { drawnText, fontPieces } from '../../pdfFonts/fontPieces';
import { isWinAnsi } from '../../pdfFonts/winAnsi';
import type { ForeignLetters } from '../../systemFonts/systemFonts';
import type { Annotation, CommentFont } from '../annotation';
import { runFont } from './richText';

/** What new and changed comments show that no standard font has. An annotation that stays has its own fonts. */
export function foreignLetters(pages: readonly PageRef[]): ForeignLetters[] {
  const changed = pages.flatMap(({ annotations, takenComments = [] }) => {
    const read = new Set(takenComments.map(taken => taken.read));
    return annotations.filter(comment => !read.has(comment));
  });
  const texts = changed.flatMap(shownTexts);
  const styles = [false, true].flatMap(bold => [false, true].map(italic => ({ bold, italic })));
  return styles.flatMap(style => {
    const letters = texts
      .filter(({ font }) => font.bold === style.bold && font.italic === style.italic)
      .flatMap(({ text }) => fontPieces(drawnText(text)).flatMap(piece => (piece.foreign ? [...piece.text] : [])));
    const foreign = new Set(letters.filter(letter => !isWinAnsi(letter) && !INVISIBLE.test(letter)));
    return foreign.size ? [{ ...style, letters: [...foreign].join('') }] : [];
  });
}

const INVISIBLE = /\p{Default_Ignorable_Code_Point}/u;

function shownTexts(comment: Annotation): { text: string; font: Required<CommentFont> }[] {
  if (comment.kind === 'stamp' && !comment.image) {
    const { label, sublabel = '' } = comment;
    return [
      { text: label, font: runFont(null, { bold: true }) },
      { text: sublabel, font: runFont(null) },
    ];
  }
  if (comment.kind !== 'freetext' && comment.kind !== 'callout') return [];
  const { font, contents, runs = [{ text: contents }] } = comment;
  return runs.map(run => ({ text: run.text, font: runFont(font, run) }));
}
