import type { Box } from '../../../core/viewer/pageLayout';
import { type Color, lightness } from '../../../core/viewer/pixels/pixels';
import { pictureOfBox } from '../kit/pages/pictureOfBox';

/** More tell nothing new. */
const MAX_SIDE = 160;

const difference = (a: Color, b: Color) => Math.max(...a.map((part, index) => Math.abs(part - (b[index] ?? 0))));

/** How much two changes of a colour are alike: 1 for the same hue. */
function likeness(a: Color, b: Color) {
  const product = (one: Color, other: Color) => one.reduce((sum, part, index) => sum + part * (other[index] ?? 0), 0);
  return product(a, b) / Math.sqrt(product(a, a) * product(b, b) || 1);
}
const LEAST_LIKENESS = 0.97;

const fromTo = (a: Color, b: Color): Color => [b[0] - a[0], b[1] - a[1], b[2] - a[2]];

/**
 * The colour on which a text is printed: most of what lies around its letters. And that of the letters, where it is not
 * the expected one. Nothing where there is no picture yet.
 */
export function printedColors(holder: Element, box: Box, expected: Color): { paper: Color; ink?: Color } | undefined {
  const copy = pictureOfBox(holder, box, Math.min(devicePixelRatio, MAX_SIDE / Math.min(box.width, box.height)));
  const { data } = copy.getContext('2d')?.getImageData(0, 0, copy.width, copy.height) ?? { data: [] };
  const counts = new Map<number, number>();
  for (let i = 0; i < data.length; i += 4) {
    if (data[i + 3] !== 255) continue;
    const color = ((data[i] ?? 0) << 16) | ((data[i + 1] ?? 0) << 8) | (data[i + 2] ?? 0);
    counts.set(color, (counts.get(color) ?? 0) + 1);
  }
  const found = [...counts]
    .sort((a, b) => b[1] - a[1])
    .map(([color, count]) => ({ count, color: [color >> 16, (color >> 8) & 255, color & 255] as const }));
  const [paper, ...others] = found;
  if (!paper) return undefined;
  // The edges of letters have colours in between.
  const [ink] = others
    .filter(({ count }) => count > (copy.width * copy.height) / 500)
    .sort((a, b) => difference(b.color, paper.color) - difference(a.color, paper.color));
  // Thin letters are nowhere as dark as they should be, but all together they have their hue.
  const all = others.reduce<Color>(
    ([r, g, b], { count, color }) => {
      const [red, green, blue] = fromTo(paper.color, color);
      return [r + red * count, g + green * count, b + blue * count];
    },
    [0, 0, 0],
  );
  const isAsExpected = !ink || likeness(all, fromTo(paper.color, expected)) > LEAST_LIKENESS;
  return { paper: paper.color, ...(!isAsExpected && { ink: ink.color }) };
}

const LEAST_CONTRAST = 50;

/** A colour like the page's, unless the text could not be read on it: over a photograph, or where it has its own colour. */
export function readableOn(paper: Color, text: Color): Color {
  const light = lightness(...text);
  if (Math.abs(lightness(...paper) - light) >= LEAST_CONTRAST) return paper;
  return light > 128 ? [40, 40, 40] : [255, 255, 255];
}
