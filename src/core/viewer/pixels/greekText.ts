// Text too small to be read is shown as grey bars. The drawings are named as in `edges`.
import { applyMatrix, boundsOf, dot, type Matrix, moveAlong, type Point, type Rect } from '../../geometry/geometry';
import { layerIsSeen } from './edges';
import { at, type Color, type Pixels } from './pixels';

export interface PlacedRun {
  transform: Matrix;
  width: number;
  height: number;
}

/** Four corners each, in pixels. */
export interface GreekFrame {
  /** Where the text is taken away. */
  erase: Point[];
  bar: Point[];
}

/** Of the runs whose letters are lower than `minPixels`; `view` leads from page space to pixels. */
export function greekFrames(runs: readonly PlacedRun[], view: Matrix, minPixels: number): GreekFrame[] {
  const scale = Math.sqrt(Math.abs(view[0] * view[3] - view[1] * view[2]));
  return runs.flatMap(({ transform: [a, b, c, d, e, f], width, height }) => {
    const [length, h] = [Math.hypot(a, b), height || Math.hypot(c, d)];
    if (!(length > 1e-6 && h > 0 && width > 0 && h * scale < minPixels)) return [];
    const along: Point = [a / length, b / length];
    const side = dot([-along[1], along[0]], [c, d]) < 0 ? -1 : 1;
    const up: Point = [-along[1] * side, along[0] * side];
    const corner = (x: number, y: number) => applyMatrix(view, moveAlong(moveAlong([e, f], along, x), up, y));
    const corners = ([x0, y0, x1, y1]: Rect) => [corner(x0, y0), corner(x1, y0), corner(x1, y1), corner(x0, y1)];
    return {
      erase: corners([-0.1 * h, -0.35 * h, width + 0.1 * h, 1.05 * h]),
      bar: corners([0, 0.05 * h, width, 0.5 * h]),
    };
  });
}

/** Takes the text that is seen away from the points of the mask. */
export function eraseLayer(out: Pixels, page: Pixels, under: Pixels, layer: Pixels, mask: Uint8Array): number {
  let erased = 0;
  for (let point = 0; point < mask.length; point++) {
    if (!mask[point] || !layerIsSeen(page, under, layer, point)) continue;
    for (let i = 4 * point; i < 4 * point + 4; i++) out[i] = at(under, i);
    erased++;
  }
  return erased;
}

function eachPoint([x0, y0, x1, y1]: Rect, width: number, height: number, visit: (x: number, y: number) => void) {
  for (let y = Math.max(Math.floor(y0), 0); y < Math.min(y1, height); y++) {
    for (let x = Math.max(Math.floor(x0), 0); x < Math.min(x1, width); x++) visit(x, y);
  }
}

/** The mean colour of the text that is seen in a rectangle; null where it is invisible or covered. */
export function layerColor(
  page: Pixels,
  under: Pixels,
  layer: Pixels,
  width: number,
  height: number,
  rect: Rect,
): Color | null {
  let [r, g, b, total] = [0, 0, 0, 0];
  eachPoint(rect, width, height, (x, y) => {
    if (!layerIsSeen(page, under, layer, y * width + x)) return;
    const i = 4 * (y * width + x);
    const alpha = at(layer, i + 3);
    r += alpha * at(layer, i);
    g += alpha * at(layer, i + 1);
    b += alpha * at(layer, i + 2);
    total += alpha;
  });
  return total ? [Math.round(r / total), Math.round(g / total), Math.round(b / total)] : null;
}

/** Whether a pixel touches a quadrilateral: its middle is at most half a diagonal outside of any side. */
function touches(corners: readonly Point[], x: number, y: number) {
  const distances = corners.map(([x1, y1], index) => {
    const [x2, y2] = corners[(index + 1) % corners.length] as Point;
    return ((x2 - x1) * (y + 0.5 - y1) - (y2 - y1) * (x + 0.5 - x1)) / Math.hypot(x2 - x1, y2 - y1);
  });
  return distances.every(distance => distance > -Math.SQRT1_2) || distances.every(distance => distance < Math.SQRT1_2);
}

/** Takes the small text out, and gives the bars to paint in its place. Text that is not seen gets none. */
export function greekText(
  out: Pixels,
  page: Pixels,
  under: Pixels,
  layer: Pixels,
  width: number,
  height: number,
  frames: readonly GreekFrame[],
): { frame: GreekFrame; color: Color }[] {
  const mask = new Uint8Array(width * height);
  const bars = frames.flatMap(frame => {
    const bounds = boundsOf(frame.erase);
    const color = layerColor(page, under, layer, width, height, bounds);
    if (!color) return [];
    eachPoint(bounds, width, height, (x, y) => {
      if (touches(frame.erase, x, y)) mask[y * width + x] = 1;
    });
    return { frame, color };
  });
  eraseLayer(out, page, under, layer, mask);
  return bars;
}
