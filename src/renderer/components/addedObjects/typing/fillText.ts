// The editable text over an added one. It is not seen: the text is drawn below it as in the saved file. So its letters
// have to stand where those are, for the caret and the selection.

import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { cssFamily } from '../../../../core/addedObjects/cssFamily';
import { type LayoutLine, type LayoutPiece, layoutTextObject } from '../../../../core/addedObjects/textLayout';
import { textRuns } from '../../../../core/addedObjects/textRuns';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import { lineStartIn, scriptRise, shownSize, textLineHeight } from '../../../../core/textStyle/textStyle';
import { shownText } from '../../kit/typedBox/boxPlaces';
import { type Face, measured } from '../../kit/typedBox/measured';

/** Of most fonts, the middle of the letters above their baseline, as a part of the size. */
const MIDDLE = 0.35;

/** Fills the box with nodes, never with markup: the text is the user's, or from any file. */
export function fillText(box: HTMLElement, { text, style, spans, rect, rotation }: AddedText, scale: number) {
  const { width } = visualSize(rect, rotation);
  const rows = layoutTextObject(text, style, spans).lines.map((line, index, { length }) => {
    const row = document.createElement('div');
    const height = line.size * textLineHeight(style);
    Object.assign(row.style, {
      position: 'absolute',
      // The browser puts the letters into the middle of their line.
      top: `${(line.baseline - MIDDLE * line.size - height / 2) * scale}px`,
      left: `${lineStartIn(width, line.width, style.align) * scale}px`,
      height: `${height * scale}px`,
      lineHeight: `${height * scale}px`,
      fontSize: `${line.size * scale}px`,
    });
    row.append(...lettersOf(line, scale));
    const isLast = index === length - 1;
    if (!isLast) row.append('\n');
    // An empty last line has no height without it.
    else if (!line.pieces.length) row.append(document.createElement('br'));
    return row;
  });
  box.replaceChildren(...rows);
}

const lettersOf = ({ pieces }: LayoutLine, scale: number) =>
  pieces.flatMap(({ text, style, width }) => {
    const runs = textRuns(text, style);
    const isWhole = runs.reduce((length, run) => length + run.text.length, 0) === text.length;
    return (isWhole ? runs : [{ text, style, width }]).map(run => letters(run, scale));
  });

/** As wide as they are drawn. */
function letters({ text, style, width }: Pick<LayoutPiece, 'text' | 'style' | 'width'>, scale: number) {
  const face: Face = {
    fontFamily: cssFamily(style.family),
    fontSize: `${shownSize(style) * scale}px`,
    fontWeight: style.bold ? '700' : '400',
    fontStyle: style.italic ? 'italic' : 'normal',
  };
  const shown = shownText(text);
  const spare = width * scale - (measured(shown, face)?.width ?? width * scale);
  const span = document.createElement('span');
  Object.assign(span.style, face, {
    letterSpacing: `${spare / [...shown].length}px`,
    ...(style.script && { lineHeight: '0', verticalAlign: `${scriptRise(style) * scale}px` }),
  });
  span.append(shown);
  return span;
}
