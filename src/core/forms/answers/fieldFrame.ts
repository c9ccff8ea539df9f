// What surrounds the answer of a field: its place, its background and its border (ISO 32000-1, 12.5.4 and 12.5.6.19).

import { dashes, ellipsePath, pathOf } from '../../comments/file/contentPaths';
import { borderWidthOf } from '../../comments/file/entryValues';
import { boxPath, operator } from '../../content/writeContent';
import { inflate, type Matrix, type Point, type Rect } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { dictAt, nameAt, numberAt, numbersAt, objectAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict } from '../../pdf/pdflib';

export interface FieldFrame {
  width: number;
  height: number;
  /** From the frame, in which the answer reads upright, to the widget's own place. */
  matrix: Matrix;
  /** What a border leaves, or would leave. */
  inside: Rect;
  /** Nothing of the answer is seen beyond it. */
  clip: Rect;
  /** What the answer keeps to, where it fits. */
  room: Rect;
  /** Operators that draw background and border. */
  drawn: string[];
}

/** `cells` are those of a comb. */
export function fieldFrame(widget: PDFDict, { cells = 0, isRound = false } = {}): FieldFrame {
  const [x1, y1, x2, y2] = rectOf(objectAt(widget, 'Rect')) ?? [0, 0, 0, 0];
  const look = dictAt(widget, 'MK');
  // /R counts against the clock, as a turned page does that is read upright.
  const { width, height, matrix } = localFrame([0, 0, rounded(x2 - x1), rounded(y2 - y1)], numberAt(look, 'R') ?? 0);
  const border = borderWidthOf(widget) ?? 1;
  const edge = Math.max(border, 1);
  const whole: Rect = [0, 0, width, height];
  const inside = inflate(whole, -edge);
  const ground = inColor(look, 'BG', ['g', 'rg', 'k'], [isRound ? circleIn(whole) : boxPath(whole), 'f']);
  const drawn = isRound ? drawRing(widget, whole, border) : drawBorder(widget, whole, border, cells);
  const lines = inColor(look, 'BC', ['G', 'RG', 'K'], border > 0 ? drawn : []);
  return {
    width,
    height,
    matrix,
    inside,
    // The accent of a capital often needs the last point.
    clip: lines.length ? inside : whole,
    room: inflate(whole, -2 * edge),
    drawn: [...ground, ...lines],
  };
}

const rounded = (length: number) => Math.round(length * 1e4) / 1e4;

/** What is drawn, in a colour of the file; nothing where that has no parts, which means none. */
function inColor(look: PDFDict | undefined, key: string, operators: readonly string[], drawn: readonly string[]) {
  const parts = numbersAt(look, key)?.map(part => part ?? 0) ?? [];
  const name = operators[[1, 3, 4].indexOf(parts.length)];
  return name && drawn.length ? [operator(name, ...parts), ...drawn] : [];
}

function circleIn([x1, y1, x2, y2]: Rect): string {
  const [x, y, radius] = [(x1 + x2) / 2, (y1 + y2) / 2, Math.min(x2 - x1, y2 - y1) / 2];
  return ellipsePath([x - radius, y - radius, x + radius, y + radius]);
}

const drawRing = (widget: PDFDict, whole: Rect, width: number): string[] => [
  operator('w', width),
  ...dashesOf(dictAt(widget, 'BS')),
  circleIn(inflate(whole, -width / 2)),
  'S',
];

const dashesOf = (border: PDFDict | undefined) =>
  nameAt(border, 'S') === 'D' ? [dashes(numbersAt(border, 'D')?.map(part => part ?? 0) ?? [3])] : [];

function drawBorder(widget: PDFDict, [, , right, top]: Rect, width: number, cells: number): string[] {
  const border = dictAt(widget, 'BS');
  const style = nameAt(border, 'S');
  const [near, far] = [width / 2, top - width / 2];
  const line = (from: Point, to: Point) => pathOf([from, to]);
  const dividers = Array.from({ length: Math.max(cells - 1, 0) }, (_, index) => ((index + 1) * right) / cells);
  return [
    ...drawBevel(style, right, top, width),
    operator('w', width),
    ...dashesOf(border),
    style === 'U' ? line([0, near], [right, near]) : boxPath([near, near, right - near, far]),
    ...dividers.map(x => line([x, near], [x, far])),
    'S',
  ];
}

/** Light from the upper left falls on a raised field, and not into a sunken one. */
const SHADES: Readonly<Record<string, readonly [string, string]>> = { B: ['1 g', '0.5 g'], I: ['0.5 g', '0.75 g'] };

function drawBevel(style = 'S', right: number, top: number, width: number): string[] {
  const corner: Point[] = [
    [width, width],
    [width, top - width],
    [right - width, top - width],
    [right - 2 * width, top - 2 * width],
    [2 * width, top - 2 * width],
    [2 * width, 2 * width],
  ];
  const [upper, lower] = SHADES[style] ?? [];
  if (!upper || !lower) return [];
  const opposite = corner.map(([x, y]): Point => [right - x, top - y]);
  return [upper, pathOf(corner, true), 'f', lower, pathOf(opposite, true), 'f'];
}
