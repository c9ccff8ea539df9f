// What surrounds the answer of a field: its place, its background and its border (ISO 32000-1, 12.5.4 and 12.5.6.19).

import { dashes, pathOf } from '../../comments/file/contentPaths';
import { borderWidthOf } from '../../comments/file/entryValues';
import { boxPath, formatNumber, operator } from '../../content/writeContent';
import { inflate, type Matrix, type Point, type Rect } from '../../document/geometry';
import { localFrame } from '../../document/viewGeometry';
import { rectOf } from '../../pages/pageBoxes';
import { dictAt, nameAt, numberAt, numbersAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

export interface FieldFrame {
  width: number;
  height: number;
  /** From the frame, in which the answer reads upright, to the widget's own place. */
  matrix: Matrix;
  /** What the border leaves. */
  inside: Rect;
  /** What the answer keeps to, where it fits. */
  room: Rect;
  /** Operators that draw background and border. */
  drawn: string[];
}

export function fieldFrame(widget: PDFDict): FieldFrame {
  const [x1, y1, x2, y2] = rectOf(objectAt(widget, 'Rect')) ?? [0, 0, 0, 0];
  const look = dictAt(widget, 'MK');
  // /R counts against the clock, as a turned page does that is read upright.
  const { width, height, matrix } = localFrame([0, 0, x2 - x1, y2 - y1], numberAt(look, 'R') ?? 0);
  const border = borderWidthOf(widget) ?? 1;
  const edge = Math.max(border, 1);
  const whole: Rect = [0, 0, width, height];
  return {
    ...{ width, height, matrix },
    inside: inflate(whole, -edge),
    room: inflate(whole, -2 * edge),
    drawn: [
      ...paint(look, 'BG', ['g', 'rg', 'k'], () => [boxPath(whole), 'f']),
      ...(border > 0 ? paint(look, 'BC', ['G', 'RG', 'K'], () => drawBorder(widget, whole, border)) : []),
    ],
  };
}

/** Nothing in a colour without parts, which is none. */
function paint(look: PDFDict | undefined, key: string, operators: readonly string[], draw: () => string[]): string[] {
  const parts = numbersAt(look, key)?.map(part => part ?? 0) ?? [];
  const name = operators[[1, 3, 4].indexOf(parts.length)];
  return name ? [operator(name, ...parts), ...draw()] : [];
}

function drawBorder(widget: PDFDict, whole: Rect, width: number): string[] {
  const style = nameAt(dictAt(widget, 'BS'), 'S');
  const line = inflate(whole, -width / 2);
  const start = operator('w', width);
  if (style === 'U')
    return [
      start,
      pathOf([
        [0, width / 2],
        [whole[2], width / 2],
      ]),
      'S',
    ];
  const dash = style === 'D' ? dashes(numbersAt(dictAt(widget, 'BS'), 'D')?.map(part => part ?? 0) ?? [3]) : '';
  return [...bevel(style, whole, width), start, ...(dash ? [dash] : []), boxPath(line), 'S'];
}

/** Light from the upper left falls on a raised field, and not into a sunken one. */
function bevel(style: string | undefined, [, , right, top]: Rect, width: number): string[] {
  const shades = { B: [1, 0.5], I: [0.5, 0.75] }[style ?? ''];
  if (!shades) return [];
  const [near, far] = [width, 2 * width];
  const corner: Point[] = [
    [near, near],
    [near, top - near],
    [right - near, top - near],
    [right - far, top - far],
    [far, top - far],
    [far, far],
  ];
  const turned = corner.map(([x, y]): Point => [right - x, top - y]);
  return [corner, turned].flatMap((points, index) => [
    `${formatNumber(shades[index] ?? 0)} g`,
    pathOf(points, true),
    'f',
  ]);
}
