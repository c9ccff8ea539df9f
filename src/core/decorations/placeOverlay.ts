// Which page of a template lies on which page of the document, and where: the same for the screen and the file.
import { type Matrix, multiplyMatrices, type Point, type Rect, type Size } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import type { Overlay, OverlayLayer } from './overlays';
import { inRange } from './pageRange';
import type { Position } from './position';

const POINTS_PER_MM = 72 / 25.4;

/** The index of the template's page for a page of the document, counted from 1; -1 for none. */
export function modelPageFor({ pageIndex, pageCount, pageByPage, once, range }: Overlay, page: number): number {
  if (!inRange(range, page)) return -1;
  const last = Math.max(0, pageCount - 1);
  if (!pageByPage) return Math.min(pageIndex, last);
  const index = page - Math.max(1, range.from);
  return once && index > last ? -1 : Math.min(index, last);
}

export interface LaidOverlay {
  overlay: Overlay;
  /** Of the template's page. */
  index: number;
}

/** What is laid on a page of the document, counted from 1: under its content and over it, each from the bottom up. */
export function overlaysOn(overlays: readonly Overlay[], page: number): { under: LaidOverlay[]; over: LaidOverlay[] } {
  const laid = overlays
    .map(overlay => ({ overlay, index: modelPageFor(overlay, page) }))
    .filter(({ index }) => index >= 0);
  // Each overlay goes behind all that was there before it.
  const under = laid.filter(({ overlay }) => overlay.behind).reverse();
  return { under, over: laid.filter(({ overlay }) => !overlay.behind) };
}

/**
 * From the template's page to page space. The template's page is taken as it is shown: upright, from its bottom left
 * corner, in points, of which a /UserUnit may make more. `rotation` is that of the document's page as it is shown.
 */
export function placeOverlay(
  { position = 'tc', fit, layer }: Pick<Overlay, 'position' | 'fit' | 'layer'>,
  template: Size,
  view: Rect,
  rotation: number,
): Matrix {
  const frame = localFrame(view, rotation);
  const fitting = Math.min(frame.width / template.width, frame.height / template.height);
  const scale = layer?.scale ? layer.scale / 100 : fit && !layer ? fitting : Math.min(1, fitting);
  const size = { width: template.width * scale, height: template.height * scale };
  const [x, y] = anchored(position, size, frame);
  const placed = layer ? turned(layer, scale, size, [x, y]) : ([scale, 0, 0, scale, x, y] as const);
  return multiplyMatrices(placed, frame.matrix);
}

function anchored(position: Position, { width, height }: Size, frame: Size): Point {
  const [row, column] = position;
  const [right, up] = [frame.width - width, frame.height - height];
  return [column === 'l' ? 0 : column === 'r' ? right : right / 2, row === 'b' ? 0 : row === 't' ? up : up / 2];
}

/** About its centre. */
function turned(
  { offset: [right, up], rotation }: OverlayLayer,
  scale: number,
  { width, height }: Size,
  [x, y]: Point,
) {
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const center: Matrix = [1, 0, 0, 1, x + width / 2 + right * POINTS_PER_MM, y + height / 2 + up * POINTS_PER_MM];
  const aboutOrigin: Matrix = [scale, 0, 0, scale, -width / 2, -height / 2];
  return multiplyMatrices(multiplyMatrices(aboutOrigin, [cos, sin, -sin, cos, 0, 0]), center);
}
