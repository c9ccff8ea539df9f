// Other edges than the smooth ones of the rendering engine. Each function compares three drawings of one size: `page`
// is all of it, `layer` its text or its lines alone on a transparent ground, and `under` all but the layer. They write
// into `out`, and say how many points.
import { at, neighbourMax, type Pixels, TOLERANCE } from './pixels';

/** Whether the page at a point is the layer laid over the rest: nothing covers the layer there. */
export function layerOnTop(page: Pixels, under: Pixels, layer: Pixels, point: number, tolerance = TOLERANCE) {
  const alpha = at(layer, 4 * point + 3) / 255;
  for (let i = 4 * point; i < 4 * point + 3; i++) {
    if (Math.abs(at(page, i) - at(under, i) * (1 - alpha) - at(layer, i) * alpha) > tolerance) return false;
  }
  return true;
}

export const layerIsSeen = (page: Pixels, under: Pixels, layer: Pixels, point: number) =>
  at(layer, 4 * point + 3) > 0 && layerOnTop(page, under, layer, point);

export function sameColor(page: Pixels, under: Pixels, point: number) {
  for (let i = 4 * point; i < 4 * point + 3; i++) if (Math.abs(at(page, i) - at(under, i)) > TOLERANCE) return false;
  return true;
}

/**
 * Hard edges. A point is measured against the most covered one near it, so that a hairline stays whole. What
 * `transparent` shows, such as a watermark, is left as it is.
 */
export function aliasLayer(
  out: Pixels,
  page: Pixels,
  under: Pixels,
  layer: Pixels,
  width: number,
  height: number,
  transparent?: Pixels,
): number {
  const alphas = new Uint8Array(width * height);
  for (let point = 0; point < alphas.length; point++) alphas[point] = at(layer, 4 * point + 3);
  const most = neighbourMax(alphas, width, height);

  let written = 0;
  for (let point = 0; point < alphas.length; point++) {
    if (!layerIsSeen(page, under, layer, point) || transparent?.[4 * point + 3]) continue;
    const from = 2 * at(alphas, point) >= at(most, point) ? layer : under;
    for (let i = 4 * point; i < 4 * point + 3; i++) out[i] = at(from, i);
    out[4 * point + 3] = 255;
    written++;
  }
  return written;
}

/** FreeType's default filter against colour fringes. Their sum is 256. */
const LCD_WEIGHTS = [8, 77, 86, 77, 8];

/** Text for screens whose points are a red, a green and a blue stripe. `wide` is the layer with a column for each. */
export function lcdText(
  out: Pixels,
  page: Pixels,
  under: Pixels,
  layer: Pixels,
  wide: Pixels,
  width: number,
  height: number,
): number {
  const seen = new Uint8Array(width * height);
  for (let point = 0; point < seen.length; point++) seen[point] = Number(layerIsSeen(page, under, layer, point));

  let written = 0;
  for (let point = 0; point < seen.length; point++) {
    const x = point % width;
    const isFringe =
      ((x > 0 && seen[point - 1]) || (x < width - 1 && seen[point + 1])) &&
      !layer[4 * point + 3] &&
      sameColor(page, under, point);
    if (!seen[point] && !isFringe) continue;

    for (let part = 0; part < 3; part++) {
      let [cover, ink] = [0, 0];
      for (let k = -2; k <= 2; k++) {
        const i = 4 * (3 * (point - x) + Math.min(Math.max(3 * x + part + k, 0), 3 * width - 1));
        const weight = (at(LCD_WEIGHTS, k + 2) * at(wide, i + 3)) / (255 * 256);
        cover += weight;
        ink += weight * at(wide, i + part);
      }
      out[4 * point + part] = at(under, 4 * point + part) * (1 - cover) + ink;
    }
    out[4 * point + 3] = 255;
    written++;
  }
  return written;
}
