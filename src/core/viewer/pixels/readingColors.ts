// Pages in the colours that a reader has chosen.
import { at, type Color, lightness, neighbourMax, type Pixels, TOLERANCE } from './pixels';

/** Black becomes the text colour, white the background, and all else what lies between them by its lightness. */
export function mapToTwoTones(pixels: Pixels, text: Color, background: Color) {
  const tones = Uint8ClampedArray.from({ length: 256 * 3 }, (_, index) => {
    const [share, part] = [Math.floor(index / 3) / 255, index % 3];
    return at(text, part) + share * (at(background, part) - at(text, part));
  });
  for (let i = 0; i < pixels.length; i += 4) {
    const tone = 3 * Math.round(lightness(at(pixels, i), at(pixels, i + 1), at(pixels, i + 2)));
    pixels[i] = at(tones, tone);
    pixels[i + 1] = at(tones, tone + 1);
    pixels[i + 2] = at(tones, tone + 2);
  }
}

/** Dark, and nearly grey. */
export const isDarkInk = (r: number, g: number, b: number, slack = 0) =>
  lightness(r, g, b) <= 96 + slack && Math.max(r, g, b) - Math.min(r, g, b) <= 40 + 2 * slack;

/** From this opacity on a point is the core of a stroke, and not its smoothed edge. */
const CORE = 230;

// A visible core outweighs a hidden one. It lets nothing through: what does could as well be a dark picture over the ink.
const [EDGE, HIDDEN_CORE, VISIBLE_CORE] = [1, 2, 3];

/** Whether the page can be this ink laid over something. */
function inkOnTop(page: Pixels, ink: Pixels, i: number) {
  const alpha = at(ink, i + 3) / 255;
  for (let part = i; part < i + 3; part++) {
    const beneath = at(page, part) - alpha * at(ink, part);
    if (beneath < -TOLERANCE || beneath > (1 - alpha) * 255 + TOLERANCE) return false;
  }
  return true;
}

/**
 * Gives the dark ink that is seen on a page the text colour. `ink` is the ink alone, on a transparent ground. Says how
 * many points were changed.
 */
export function composeInk(page: Pixels, ink: Pixels, width: number, text: Color): number {
  const height = Math.floor(Math.min(page.length, ink.length) / 4 / width);
  const kinds = new Uint8Array(width * height);
  for (let point = 0, i = 0; point < kinds.length; point++, i += 4) {
    const alpha = at(ink, i + 3);
    // A canvas rounds the colour of a faint point coarsely.
    if (!alpha || !isDarkInk(at(ink, i), at(ink, i + 1), at(ink, i + 2), 128 / alpha)) continue;
    if (inkOnTop(page, ink, i)) kinds[point] = alpha === 255 ? VISIBLE_CORE : EDGE;
    else if (alpha >= CORE) kinds[point] = HIDDEN_CORE;
  }

  // Nearly anything can be explained by a faint edge: it shares the lot of the cores around it.
  const around = neighbourMax(kinds, width, height);
  let changed = 0;
  for (let point = 0, i = 0; point < kinds.length; point++, i += 4) {
    if (kinds[point] !== VISIBLE_CORE && (kinds[point] !== EDGE || around[point] === HIDDEN_CORE)) continue;
    const alpha = at(ink, i + 3) / 255;
    for (let part = 0; part < 3; part++)
      page[i + part] = at(page, i + part) + alpha * (at(text, part) - at(ink, i + part));
    changed++;
  }
  return changed;
}
