import type { Fields } from '../../document/soundValues';
import { type Rgb, sameColor } from '../../geometry/color';
import type { Rect } from '../../geometry/geometry';
import { visualSize } from '../../geometry/viewGeometry';
import { nameAt, numberAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import type { Annotation, CommentFont } from '../annotation';
import { calloutTipOf } from '../shape/lineEnds';
import { hasRichStyle, plainText } from '../text/richText';
import { parseRichTextXhtml } from '../text/richXhtml';
import { measureText } from '../text/textFrame';
import {
  borderWidthOf,
  cloudsOf,
  colorAt,
  contentsOf,
  innerFrame,
  pointsOf,
  richTextOf,
  strokeOf,
} from './entryValues';
import { writtenLook } from './writtenLook';

/** A text box or a callout. */
export function readTextBox(dict: PDFDict, frame: Rect, own?: Annotation): Fields {
  const { borderColor, align, font, ...look } = writtenLook(dict);
  const fill = backgroundOf(colorAt(dict, 'C'), look.color);
  const written = {
    ...look,
    ...formattedText(contentsOf(dict), richTextOf(dict)),
    rect: innerFrame(dict) ?? frame,
    rotation: numberAt(dict, 'Rotate') ?? 0,
    text: { align: align ?? 'left' },
    fill,
    // Old versions of the editor, which put the colour of the text into /C, named Helvetica for every font.
    font: font ?? (own && fill === undefined ? undefined : { family: 'helvetica' }),
  };

  const isCallout = nameAt(dict, 'IT') === 'FreeTextCallout';
  const [tip, ...leader] = isCallout ? pointsOf(objectAt(dict, 'CL')) : [];
  if (own ? isCallout : leader.length > 0) {
    const frameStyle = cloudsOf(dict) ? 'cloudy' : borderWidthOf(dict) === 0 ? 'none' : 'solid';
    const tipStyle = calloutTipOf(nameAt(dict, 'LE'));
    return { kind: 'callout', ...written, ...strokeOf(dict), tip, tipStyle, frameStyle, knee: leader.length > 1 };
  }

  const width = borderWidthOf(dict) ?? (own ? 0 : 1);
  const border = width > 0 && { ...strokeOf(dict), width, color: borderColor };
  return { kind: 'freetext', ...written, border, fixedWidth: isWrapped(written) };
}

interface Placed {
  rect: Rect;
  rotation: number;
  contents: string;
  fontSize: number;
  font?: CommentFont;
}

/** Whether the lines are too long for the frame. */
export function isWrapped({ rect, rotation, contents, fontSize, font }: Placed) {
  const { width } = visualSize(rect, rotation);
  return contents.split('\n').some(line => measureText(line, fontSize, font) > width);
}

/**
 * Of a text box, /C is the background. Some programs put the colour of the text there, which would hide it: then
 * nothing is known of the background.
 */
export const backgroundOf = (color: Rgb | undefined, textColor: Rgb) =>
  color && sameColor(color, textColor) ? undefined : (color ?? null);

/** The rich text of a comment counts as long as it says the same as the plain one. */
export function formattedText(contents: string, richText: string) {
  const runs = (richText && parseRichTextXhtml(richText)) || [];
  const letters = (text: string) => text.replace(/\s/g, '');
  const isSame = hasRichStyle(runs) && letters(plainText(runs)) === letters(contents);
  return isSame ? { contents: plainText(runs), runs } : { contents, runs: null };
}
