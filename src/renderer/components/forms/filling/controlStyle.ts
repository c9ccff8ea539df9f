import type { CSSProperties } from 'react';
import type { Rgb } from '../../../../core/document/color';
import { transformRect } from '../../../../core/document/geometry';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { CSS_FAMILY } from '../../../../core/objects/cssFamily';
import type { PageFrame } from '../../kit/pageFrame';

/** Between the edge of a field and its text, in points. */
const MARGIN = 2;
const LARGEST_AUTOMATIC = 12;
const LINE_HEIGHT = 1.15;

/** Where a control lies on its page, turned as its field is. */
export function controlPlace(
  { toLayer, rotation }: PageFrame,
  { rect, turn }: FormWidget,
): CSSProperties & { width: number; height: number } {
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

/** As the file has it. */
export function textStyle(
  { scale }: PageFrame,
  { style: { font, size, color = [0, 0, 0] }, align, multiline }: FormWidget,
  height: number,
  shown: (color: Rgb) => string,
): object {
  const room = height / scale - 2 * MARGIN;
  const fitting = multiline ? LARGEST_AUTOMATIC : Math.max(Math.min(room / LINE_HEIGHT, LARGEST_AUTOMATIC), 4);
  const { family = 'helvetica', bold, italic } = font ?? {};
  return {
    '--ink': shown(color),
    fontFamily: CSS_FAMILY[family],
    fontSize: (size || fitting) * scale,
    ...(bold && { fontWeight: 'bold' }),
    ...(italic && { fontStyle: 'italic' }),
    ...(align !== 'left' && { textAlign: align }),
    lineHeight: LINE_HEIGHT,
    padding: `${multiline ? MARGIN * scale : 0}px ${MARGIN * scale}px`,
  };
}
