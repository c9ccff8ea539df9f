// The editable text of a text box. It is not seen: the comment is drawn below it as in the saved file. So its letters have
// to stand where those are, for the caret and the selection.

import { CSS_FAMILY } from '../../../../core/addedObjects/cssFamily';
import type { Callout, FreeText, RichTextRun } from '../../../../core/comments/annotation';
import { layoutRich } from '../../../../core/comments/text/richLayout';
import { runFont, runRise, runSize } from '../../../../core/comments/text/richText';
import { measureText, textInset } from '../../../../core/comments/text/textFrame';
import { textBetween } from '../../../../core/comments/text/typedText';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import { drawnText, fontPieces } from '../../../../core/pdfFonts/fontPieces';
import { shownText } from '../../kit/typedBox/boxPlaces';

type Written = FreeText | Callout;

/** Cut where the letters come from another font, as when they are drawn. */
function piecesOf(text: string): { text: string; foreign?: true }[] {
  if (!text || !/[^\x20-\xff\n]/.test(text)) return [{ text }];
  return text.split(/(\n)/).flatMap(line => {
    const drawn = fontPieces(drawnText(line));
    const isWhole = drawn.reduce((length, piece) => length + piece.text.length, 0) === line.length;
    return isWhole ? drawn : [{ text: line, ...(drawn.some(({ foreign }) => foreign) && { foreign: true as const }) }];
  });
}

let pen: CanvasRenderingContext2D | null = null;

/** Of the screen's font, at the size of the comment, in points. */
export function screenMetrics({ fontSize, font }: Written, run: RichTextRun) {
  pen ??= document.createElement('canvas').getContext('2d');
  const { family, bold, italic } = runFont(font, run);
  if (!pen) return { width: 0, ascent: 0, descent: 0 };
  pen.fontKerning = 'none';
  pen.font = `${italic ? 'italic' : ''} ${bold ? 700 : 400} ${runSize(fontSize, run)}px ${CSS_FAMILY[family]}`;
  const { width, fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = pen.measureText(run.text);
  return { width, ascent, descent };
}

/** A stretch of one look. */
function styled(comment: Written, run: RichTextRun, scale: number) {
  const { fontSize, font } = comment;
  const span = document.createElement('span');
  const { bold, italic } = runFont(font, run);
  Object.assign(span.style, {
    fontWeight: bold ? '700' : '400',
    fontStyle: italic ? 'italic' : 'normal',
    ...(run.script && {
      fontSize: `${runSize(fontSize, run) * scale}px`,
      lineHeight: '0',
      verticalAlign: `${runRise(fontSize, run) * scale}px`,
    }),
  });
  for (const { text, foreign } of piecesOf(shownText(run.text))) {
    if (!foreign) {
      span.append(text);
      continue;
    }
    // Letters that the font lacks are drawn in a width of their own.
    const drawn = measureText(text, runSize(fontSize, run), runFont(font, run));
    const spare = drawn - screenMetrics(comment, { ...run, text }).width;
    const spaced = document.createElement('span');
    spaced.style.letterSpacing = `${(spare / text.length) * scale}px`;
    spaced.append(text);
    span.append(spaced);
  }
  return span;
}

/** Where the drawn lines break within a word that is too long for one. */
function partsOf(comment: Written, word: readonly RichTextRun[], width: number): number[] {
  const { fontSize, font } = comment;
  const lines = layoutRich(word, fontSize, font, width);
  return lines.map(({ segments }) => segments.reduce((length, { text }) => length + text.length, 0));
}

/** Fills the box with nodes, never with markup: the text is the user's, or from any file. */
export function fillBox(box: HTMLElement, comment: Written, scale: number) {
  const { contents, rect, rotation } = comment;
  const wraps = comment.kind === 'freetext' && comment.fixedWidth;
  const width = visualSize(rect, rotation).width - 2 * textInset(comment);
  const nodes: Node[] = [];
  const add = (start: number, end: number) =>
    nodes.push(...textBetween(comment, start, end).map(run => styled(comment, run, scale)));

  let done = 0;
  for (const { 0: word, index } of wraps ? shownText(contents).matchAll(/[^ \n]+/g) : []) {
    const surelyFits = word.length * comment.fontSize < width;
    if (surelyFits && !/[^\p{L}\p{N}]/u.test(word)) continue;
    // The browser would also end a line after a hyphen, and others.
    add(done, index);
    done = index + word.length;
    const lengths = surelyFits ? [word.length] : partsOf(comment, textBetween(comment, index, done), width);
    let at = index;
    for (const [rank, length] of lengths.entries()) {
      const end = rank === lengths.length - 1 ? done : at + length;
      const part = document.createElement('span');
      part.className = 'unbroken';
      part.append(...textBetween(comment, at, end).map(run => styled(comment, run, scale)));
      if (rank > 0) nodes.push(document.createElement('wbr'));
      nodes.push(part);
      at = end;
    }
  }
  add(done, contents.length);
  // An empty last line has no height without it.
  if (!contents || contents.endsWith('\n')) nodes.push(document.createElement('br'));
  box.replaceChildren(...nodes);
}
