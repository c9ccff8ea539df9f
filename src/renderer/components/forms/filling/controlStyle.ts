import type { CSSProperties } from 'react';
import type { AddedObject } from '../../../../core/addedObjects/addedObject';
import { CSS_FAMILY } from '../../../../core/addedObjects/cssFamily';
import { firstCell, fittingSize, LARGEST, ownWidth, SMALLEST } from '../../../../core/forms/answers/textFit';
import type { FormWidget } from '../../../../core/forms/formWidget';
import {
  centerOf,
  inflate,
  isInRect,
  multiplyMatrices,
  type Rect,
  type Size,
  transformRect,
} from '../../../../core/geometry/geometry';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** Of each letter of Courier. */
const LETTER_WIDTH = 0.6;
/** Of each digit. */
const DIGIT_WIDTHS = { helvetica: 0.556, times: 0.5, courier: LETTER_WIDTH };

/** Around what is selected, and around a control. */
const [HANDLE_PX, OUTLINE_PX] = [8, 4];

let pen: OffscreenCanvasRenderingContext2D | null | undefined;

/** Where a control lies on its page, turned as its field is. */
export function controlPlace({ toLayer, rotation }: PageFrame, { rect, turn }: FormWidget): CSSProperties & Size {
  const [x1, y1, x2, y2] = transformRect(toLayer, rect);
  const angle = (rotation - turn + 360) % 360;
  const [width, height] = angle % 180 ? [y2 - y1, x2 - x1] : [x2 - x1, y2 - y1];
  return {
    left: (x1 + x2 - width) / 2,
    top: (y1 + y2 - height) / 2,
    width,
    height,
    ...(angle && { rotate: `${angle}deg` }),
  };
}

/** Of a control, all but the texts and pictures that were placed in its field: there, one takes these. */
export function besidePlaced(frame: PageFrame, widget: FormWidget, objects: readonly AddedObject[]) {
  const { toLayer, rotation } = frame;
  const placed = objects.filter(({ kind, rect }) => kind !== 'shape' && isInRect(centerOf(rect), widget.rect));
  if (!placed.length) return undefined;
  const [x, y] = centerOf(transformRect(toLayer, widget.rect));
  const { width, height } = controlPlace(frame, widget);
  const angle = ((widget.turn - rotation) / 180) * Math.PI;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const toControl = multiplyMatrices([1, 0, 0, 1, -x, -y], [cos, sin, -sin, cos, width / 2, height / 2]);
  const outline = ([x1, y1, x2, y2]: Rect) => `M${x1} ${y1}H${x2}V${y2}H${x1}Z`;
  const gaps = placed.map(({ rect }) => inflate(transformRect(multiplyMatrices(toLayer, toControl), rect), HANDLE_PX));
  return `path(evenodd, "${[inflate([0, 0, width, height], OUTLINE_PX), ...gaps].map(outline).join('')}")`;
}

/** The letters as the file has them, in a box of this size in pixels. */
export function textStyle({ scale }: PageFrame, widget: FormWidget, { width, height }: Size, text: string) {
  const { align, multiline, comb, maxLen, type, combo } = widget;
  const { size, font, border, heights, widths } = widget.style;
  const { family = 'helvetica', bold, italic } = font ?? {};
  const isLine = !multiline && (type !== 'choice' || combo);
  const margin = 2 * border * scale;
  const cell = comb && maxLen ? width / maxLen : 0;
  // In cells, all characters must be of one width, as digits are in any font.
  const isOwnFont = !cell || /^\d*$/.test(text);
  const letterWidth = isOwnFont ? DIGIT_WIDTHS[family] : LETTER_WIDTH;
  const face = {
    fontFamily: CSS_FAMILY[isOwnFont ? family : 'courier'],
    fontWeight: bold ? 'bold' : 'normal',
    fontStyle: italic ? 'italic' : 'normal',
  };
  const measure = (text: string, size: number) => {
    pen ??= new OffscreenCanvas(1, 1).getContext('2d');
    if (!pen) return null;
    pen.font = `${face.fontStyle} ${face.fontWeight} ${size}px ${face.fontFamily}`;
    pen.textRendering = 'geometricPrecision';
    return pen.measureText(text);
  };

  /** As a part of the text size. Where the file's font is not here, another is set as wide as it. */
  function spacing() {
    const own = [...text.normalize('NFD')].flatMap(letter => {
      const width = ownWidth(widths, letter);
      return width ? [{ letter, width }] : [];
    });
    const usual = own.length ? measure(own.map(({ letter }) => letter).join(''), 100) : null;
    return usual ? (own.reduce((sum, { width }) => sum + width, 0) - usual.width / 100) / own.length : 0;
  }

  const spread = cell ? 0 : spacing();
  function fitting() {
    if (!isLine) return LARGEST * scale;
    const whole: Rect = [0, 0, width / scale, height / scale];
    const frame = { inside: inflate(whole, -border), room: inflate(whole, -2 * border) };
    const measured = cell ? null : measure(text, 100);
    const wide = measured ? measured.width / 100 + spread * text.length : 0;
    return fittingSize(text, frame, heights, wide) * scale;
  }

  const fontSize = size ? size * scale : fitting();
  const left = cell ? firstCell(text, widget) * cell + (cell - letterWidth * fontSize) / 2 : margin;

  /** So far the baseline must go down from where the browser, which counts in whole pixels, would put it. */
  function drop() {
    const { fontBoundingBoxAscent: ascent = 0, fontBoundingBoxDescent: descent = 0 } = measure('', fontSize) ?? {};
    const usual = (ascent - descent) / 2;
    if (!isLine) return (heights.line * fontSize) / 2 - usual;
    const capital = heights.capital * fontSize;
    const isHigh = capital > height - margin;
    return (isHigh ? (height - margin) / 2 - heights.descent * fontSize : capital / 2) - usual;
  }

  const down = drop();
  return {
    ...face,
    fontSize: `${fontSize}px`,
    textAlign: cell ? 'left' : align,
    lineHeight: isLine ? 'normal' : `${heights.line}`,
    padding: isLine
      ? `${Math.max(2 * down, 0)}px ${cell ? 0 : margin}px ${Math.max(-2 * down, 0)}px ${left}px`
      : // Other programs let the first of several lines begin one line below the edge.
        `${margin + (multiline ? down : 0)}px ${margin}px 0`,
    letterSpacing: `${cell ? cell - letterWidth * fontSize : spread * fontSize}px`,
  };
}

/** For a text of several lines whose size is the reader's to choose. */
export function fitLines(field: HTMLTextAreaElement, scale: number) {
  for (let size = LARGEST; size >= SMALLEST; size--) {
    field.style.fontSize = `${size * scale}px`;
    if (field.scrollHeight <= field.clientHeight) return;
  }
}
