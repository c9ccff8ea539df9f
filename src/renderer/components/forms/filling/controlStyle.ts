import type { CSSProperties } from 'react';
import type { Size } from '../../../../core/document/geometry';
import { transformRect } from '../../../../core/document/geometry';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { CSS_FAMILY } from '../../../../core/objects/cssFamily';
import type { PageFrame } from '../../kit/pageFrame';

/** Between the edge of a field and its text, in points: twice the usual border. */
const MARGIN = 2;
/** Between these, the text of several lines fits itself to its field. */
const [SMALLEST, LARGEST] = [4, 12];

/** As parts of the text size. Files are written with the same. */
const HEIGHTS = {
  helvetica: { capital: 0.718, descent: 0.207, line: 1.156, ascent: 0.925 },
  times: { capital: 0.662, descent: 0.217, line: 1.116, ascent: 0.895 },
  courier: { capital: 0.562, descent: 0.157, line: 1.055, ascent: 0.794 },
};
/** Of each letter of Courier. */
const LETTER_WIDTH = 0.6;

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

/** The letters as the file has them, in a box of this size in pixels. */
export function textStyle({ scale }: PageFrame, widget: FormWidget, { width, height }: Size, text: string) {
  const { align, multiline, comb, maxLen, type, combo } = widget;
  const { size, font } = widget.style;
  const { family = 'helvetica', bold, italic } = font ?? {};
  const heights = HEIGHTS[family];
  const isLine = !multiline && (type !== 'choice' || combo);
  const cell = comb && maxLen ? width / maxLen : 0;
  const face = {
    fontFamily: CSS_FAMILY[cell ? 'courier' : family],
    fontWeight: bold ? 'bold' : 'normal',
    fontStyle: italic ? 'italic' : 'normal',
  };

  function fitting() {
    if (!isLine) return LARGEST * scale;
    const room = { width: width - 2 * MARGIN * scale, height: height - 2 * MARGIN * scale };
    const byHeight = Math.max(room.height / (heights.capital + heights.descent), scale);
    if (cell || !text) return byHeight;
    pen ??= new OffscreenCanvas(1, 1).getContext('2d');
    if (!pen) return byHeight;
    pen.font = `${face.fontStyle} ${face.fontWeight} 100px ${face.fontFamily}`;
    return Math.min(byHeight, (100 * room.width) / pen.measureText(text).width);
  }

  const fontSize = size ? size * scale : fitting();
  const free = Math.max(maxLen - text.length, 0);
  const first = align === 'right' ? free : align === 'center' ? Math.floor(free / 2) : 0;
  const margin = MARGIN * scale;
  return {
    ...face,
    fontSize,
    textAlign: cell ? 'left' : align,
    lineHeight: isLine ? 'normal' : heights.line,
    // Other programs let the first of several lines begin one line below the edge.
    padding: isLine
      ? `0 ${margin}px`
      : `calc(${margin}px + ${multiline ? heights.line - heights.ascent : 0}em) ${margin}px 0`,
    ...(cell && {
      letterSpacing: cell - LETTER_WIDTH * fontSize,
      padding: `0 0 0 ${first * cell + (cell - LETTER_WIDTH * fontSize) / 2}px`,
    }),
  } satisfies CSSProperties;
}

/** For a text of several lines whose size is the reader's to choose. */
export function fitLines(field: HTMLTextAreaElement, scale: number) {
  for (let size = LARGEST; size >= SMALLEST; size--) {
    field.style.fontSize = `${size * scale}px`;
    if (field.scrollHeight <= field.clientHeight) return;
  }
}
