// Where a field can't show the whole of an answer, a print lacks its end.
import { inflate, type Rect } from '../../geometry/geometry';
import { breakLines } from '../../pdfFonts/breakLines';
import { embedderFor, standardFont, standardTextWidth } from '../../pdfFonts/standardFonts';
import { shownAnswer } from '../formats/shownAnswer';
import { type FormWidget, isUnseen } from '../formWidget';
import { heightOf, ownWidth, SMALLEST, widthOf } from './textFit';

/** Of letters that the standard fonts lack. */
const USUAL_WIDTH = 0.6;
/** In points: what is cut off must be seen to be missing. */
const TOLERANCE = 2;

export function isCutOff(widget: FormWidget, answer: string): boolean {
  const { type, combo, multiline, comb, turn, style, options, inputFormat } = widget;
  const isLine = !multiline && (type === 'text' || combo);
  if (isUnseen(widget) || comb || !(isLine || multiline) || (isLine && !style.size)) return false;
  const [x1, y1, x2, y2] = widget.rect;
  const whole: Rect = turn % 180 ? [0, 0, y2 - y1, x2 - x1] : [0, 0, x2 - x1, y2 - y1];
  const room = inflate(whole, -2 * style.border);
  const text = options.find(({ value }) => value === answer)?.label ?? shownAnswer(answer, inputFormat).text;
  const widthAt = widthIn(style);
  if (isLine) return widthAt(text) * (style.size ?? 0) > widthOf(room) + TOLERANCE;
  const size = style.size || SMALLEST;
  return (
    breakLines(text, widthOf(room) / size, widthAt).length * style.heights.line * size > heightOf(room) + TOLERANCE
  );
}

/** At a text size of one point. */
function widthIn({ font, widths }: FormWidget['style']) {
  const { family = 'helvetica', bold = false, italic = false } = font ?? {};
  const standard = standardFont({ family, bold, italic });
  const { encoding } = embedderFor(standard);
  const letterWidth = (letter: string) =>
    ownWidth(widths, letter) ||
    (encoding.canEncodeUnicodeCodePoint(letter.charCodeAt(0)) ? standardTextWidth(standard, letter, 1) : USUAL_WIDTH);
  return (text: string) => Array.from(text, letterWidth).reduce((sum, width) => sum + width, 0);
}
