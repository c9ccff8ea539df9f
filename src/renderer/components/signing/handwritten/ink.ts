// What the user draws or types on the surface for signatures. It is kept as such until it is saved, so that it is sharp
// on every screen and on paper.
import type { Point, Size } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { penOf } from '../../../pdf/pictures/canvas';

export const SURFACE: Size = { width: 600, height: 200 };
/** Pixels of the saved picture for each unit of the surface. */
const SHARPNESS = 2;

export interface Stroke {
  points: readonly Point[];
  color: string;
  width: number;
}

export interface TypedName {
  text: string;
  font: string;
  bold: boolean;
  italic: boolean;
  color: string;
}

export type Ink = readonly Stroke[] | TypedName;
type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

export const SCRIPT_FONTS = ['Segoe Script', 'Lucida Handwriting', 'Ink Free', 'Brush Script MT'] as const;
export const INK_COLORS = [
  { value: '#0a2a6b', label: t('Bleu foncé') },
  { value: '#000000', label: t('Noir') },
  { value: '#1f5fbf', label: t('Bleu') },
  { value: '#7a1f1f', label: t('Bordeaux') },
];
export const STROKE_WIDTHS = [1, 2, 3, 4, 6];

const TEXT_SIZE = 64;
const TEXT_MARGIN = 20;

/** Fills a canvas, whatever its size, with the surface. */
export function drawInk(pen: Pen, ink: Ink) {
  const { width, height } = pen.canvas;
  pen.resetTransform();
  pen.clearRect(0, 0, width, height);
  pen.scale(width / SURFACE.width, height / SURFACE.height);
  if ('text' in ink) drawName(pen, ink);
  // A point alone is a slip; beside lines it belongs to a letter.
  else if (ink.some(({ points }) => points.length > 1)) for (const stroke of ink) drawStroke(pen, stroke);
}

/** A smooth line: each of its points draws it to its side, and it passes midway between them. */
function drawStroke(pen: Pen, { points, color, width }: Stroke) {
  const [first, ...others] = points;
  if (!first) return;
  pen.strokeStyle = color;
  pen.lineWidth = width;
  pen.lineCap = pen.lineJoin = 'round';
  pen.beginPath();
  pen.moveTo(...first);
  // A line without length would not be drawn.
  if (!others.length) pen.lineTo(first[0] + 0.01, first[1]);
  for (const [index, [x, y]] of others.entries()) {
    const [nextX, nextY] = others[index + 1] ?? [x, y];
    pen.quadraticCurveTo(x, y, (x + nextX) / 2, (y + nextY) / 2);
  }
  pen.stroke();
}

/** Smaller when it is too long for the surface. */
function drawName(pen: Pen, { text, font, bold, italic, color }: TypedName) {
  const setSize = (size: number) => {
    pen.font = `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${size}px "${font}", cursive`;
  };
  setSize(TEXT_SIZE);
  // Letters of such fonts reach beyond their width.
  const room = SURFACE.width - 2 * TEXT_MARGIN;
  const { width, actualBoundingBoxRight } = pen.measureText(text);
  setSize(TEXT_SIZE * Math.min(1, room / Math.max(1, width, actualBoundingBoxRight)));
  pen.fillStyle = color;
  pen.textBaseline = 'middle';
  pen.fillText(text, TEXT_MARGIN, SURFACE.height / 2);
}

export function inkSurface(ink: Ink): OffscreenCanvas {
  const surface = new OffscreenCanvas(SURFACE.width * SHARPNESS, SURFACE.height * SHARPNESS);
  drawInk(penOf(surface), ink);
  return surface;
}
