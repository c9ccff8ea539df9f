// What annotations of several kinds have in common (ISO 32000-1, 12.5).
import { clamp } from '../../../shared/clamp';
import type { Rgb } from '../../geometry/color';
import type { Point, Rect } from '../../geometry/geometry';
import { isoFromPdfDate } from '../../pdf/dates';
import { asList, asNumber, dictAt, nameAt, numberAt, numbersAt, objectAt, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { plainText } from '../text/richText';
import { parseRichTextXhtml } from '../text/richXhtml';

/** Of a comment, an answer or a state; `now` is for one without dates. */
export const datesOf = (dict: PDFDict, now: string) => readDates(textAt(dict, 'CreationDate'), textAt(dict, 'M'), now);

export function readDates(creation: string | undefined, change: string | undefined, now: string) {
  const changed = isoFromPdfDate(change);
  const created = (creation === change ? changed : isoFromPdfDate(creation)) ?? changed ?? now;
  return { created, modified: changed ?? created };
}

/** No program writes more, and to read it would take seconds. */
const LONGEST_RICH_TEXT = 300_000;
export const usualRichText = (xhtml = '') => (xhtml.length > LONGEST_RICH_TEXT ? '' : xhtml);

/** As XHTML; empty for none. */
export const richTextOf = (dict: PDFDict) => usualRichText(textAt(dict, 'RC'));

export function contentsOf(dict: PDFDict): string {
  const text = textAt(dict, 'Contents');
  return saidText(text, text ? '' : richTextOf(dict));
}

/** Some programs write a rich text alone. */
export const saidText = (text: string | undefined, richText: string) =>
  (text || plainText((richText && parseRichTextXhtml(richText)) || [])).replace(/\r\n?/g, '\n');

/** Grey, RGB or CMYK. */
export function rgbOf(parts: readonly (number | undefined)[]): Rgb | undefined {
  const [first = 0, second = 0, third = 0, black = 0] = parts.map(part => clamp(part || 0, 0, 1));
  if (parts.length === 1) return [first, first, first];
  if (parts.length === 3) return [first, second, third];
  const inked = (ink: number) => (1 - ink) * (1 - black);
  return parts.length === 4 ? [inked(first), inked(second), inked(third)] : undefined;
}

export const colorAt = (dict: PDFDict, key: string) => rgbOf(numbersAt(dict, key) ?? []);

/** Of a flat list; what is no pair of numbers is left out. */
export function pointsOf(list: PDFObject | undefined): Point[] {
  const numbers = asList(list)?.map(asNumber) ?? [];
  const points: Point[] = [];
  for (let at = 0; at + 1 < numbers.length; at += 2) {
    const [x, y] = [numbers[at], numbers[at + 1]];
    if (x !== undefined && y !== undefined) points.push([x, y]);
  }
  return points;
}

/** Undefined where nothing is said: then readers draw a line of one point. */
export const borderWidthOf = (dict: PDFDict) => numberAt(dictAt(dict, 'BS'), 'W') ?? numbersAt(dict, 'Border')?.[2];

export const strokeOf = (dict: PDFDict) => ({
  width: borderWidthOf(dict),
  dash: nameAt(dictAt(dict, 'BS'), 'S') === 'D' && 'dash',
});

/** How cloudy its border is. */
export function cloudsOf(dict: PDFDict): 0 | 1 | 2 {
  const effect = dictAt(dict, 'BE');
  if (nameAt(effect, 'S') !== 'C') return 0;
  return numberAt(effect, 'I') === 2 ? 2 : 1;
}

/** What /RD leaves of its frame, if it does. */
export const innerFrame = (dict: PDFDict) => frameWithin(rectOf(objectAt(dict, 'Rect')), numbersAt(dict, 'RD') ?? []);

export function frameWithin(
  frame: Rect | null | undefined,
  margins: readonly (number | undefined)[],
): Rect | undefined {
  const [left, bottom, right, top] = margins;
  if (!frame || left === undefined || bottom === undefined || right === undefined || top === undefined)
    return undefined;
  const [x1, y1, x2, y2] = [frame[0] + left, frame[1] + bottom, frame[2] - right, frame[3] - top];
  return x2 - x1 > 1 && y2 - y1 > 1 ? [x1, y1, x2, y2] : undefined;
}
