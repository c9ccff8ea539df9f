import { type GrayImage, paintWhite } from './grayImage';
import { drawnShade } from './ink';
import type { PixelBox } from './pixelBox';

/** In centimetres: no stroke of a usual letter is so long and so thick. */
const [LEAST_WIDTH, LEAST_HEIGHT] = [0.4, 0.28];
/** The same: a narrower one that is higher than wide may be a large letter. */
const WIDE = 1;
/** The same, from the upper edge of a bar to the lower one, when a light text fills it between them. */
const MOST_BETWEEN = 0.8;
/** Letters leave so much of the ground that they stand on. */
const LEAST_GROUND = 0.45;
/** Of its left and right edge, in pixels and as a share: those of large letters are round, or lean. */
const [EDGE, STRAIGHT] = [3, 0.8];
/** Of the wider one, what two parts of a bar have in common. */
const ONE_BAR = 0.8;

/** Dark pixels side by side in rows that follow each other. */
interface Band {
  rows: { x0: number; x1: number }[];
  y0: number;
  y1: number;
}

/** Bars on a page, such as those over redacted words, also with a light text in them. */
export function findDarkBoxes(image: GrayImage, dpi: number): PixelBox[] {
  const paper = drawnShade(image);
  const pixels = (centimetres: number) => Math.round((centimetres * dpi) / 2.54);
  const boxes: PixelBox[] = [];
  for (const box of bandsIn(image, pixels(LEAST_WIDTH), paper).map(boxOf)) {
    const above = boxes.findLast(
      ({ x0, x1, y1 }) =>
        Math.min(x1, box.x1) - Math.max(x0, box.x0) >= ONE_BAR * Math.max(x1 - x0, box.x1 - box.x0) &&
        box.y0 - y1 <= pixels(MOST_BETWEEN) &&
        darkShare(image, { ...box, y0: y1, y1: box.y0 }, paper) >= LEAST_GROUND,
    );
    if (above) above.y1 = Math.max(above.y1, box.y1);
    else boxes.push(box);
  }
  return boxes.filter(box => {
    const { x0, x1, y0, y1 } = box;
    const sides = [
      { ...box, x1: x0 + EDGE },
      { ...box, x0: x1 - EDGE },
    ];
    return (
      y1 - y0 >= pixels(LEAST_HEIGHT) &&
      x1 - x0 >= Math.min(y1 - y0, pixels(WIDE)) &&
      sides.every(side => darkShare(image, side, paper) >= STRAIGHT)
    );
  });
}

/** From the top. */
function bandsIn({ width, height, data }: GrayImage, least: number, paper: number): Band[] {
  const bands: Band[] = [];
  let open: Band[] = [];
  for (let y = 0; y < height; y++) {
    const now: Band[] = [];
    for (let x = 0, start = 0; x <= width; x++) {
      if (x < width && (data[y * width + x] as number) < paper) continue;
      if (x - start >= least) {
        const row = { x0: start, x1: x };
        const band = open.find(({ rows }) => {
          const last = rows.at(-1) as typeof row;
          return last.x0 < row.x1 && row.x0 < last.x1;
        });
        if (band?.y1 === y) {
          band.rows.push(row);
          band.y1++;
          now.push(band);
        } else if (band) {
          // Beside a letter in the bar.
          const last = band.rows.at(-1) as typeof row;
          [last.x0, last.x1] = [Math.min(last.x0, row.x0), Math.max(last.x1, row.x1)];
        } else {
          const begun = { rows: [row], y0: y, y1: y + 1 };
          bands.push(begun);
          now.push(begun);
        }
      }
      start = x + 1;
    }
    open = now;
  }
  return bands;
}

/** Letters that touch a bar make some of its rows longer. */
function boxOf({ rows, y0, y1 }: Band): PixelBox {
  const middle = (side: 'x0' | 'x1') => rows.map(row => row[side]).sort((a, b) => a - b)[rows.length >> 1] as number;
  return { x0: middle('x0'), x1: middle('x1'), y0, y1 };
}

function darkShare({ width, data }: GrayImage, { x0, y0, x1, y1 }: PixelBox, paper: number) {
  let dark = 0;
  for (let y = y0; y < y1; y++) for (let x = x0; x < x1; x++) if ((data[y * width + x] as number) < paper) dark++;
  return y1 > y0 ? dark / ((x1 - x0) * (y1 - y0)) : 1;
}

/** In pixels: what is left of the edges of a bar, inside and outside, would be read as letters. */
const [INSIDE, OUTSIDE] = [6, 2];

/** Another picture, on which the text of bars is dark on white like all others, and no letter touches them. */
export function withoutDarkBoxes(image: GrayImage, boxes: readonly PixelBox[]): GrayImage {
  const light = { ...image, data: image.data.slice() };
  paintWhite(light, boxes, OUTSIDE);
  for (const { x0, y0, x1, y1 } of boxes)
    for (let y = y0 + INSIDE; y < y1 - INSIDE; y++)
      for (let at = y * image.width + x0 + INSIDE; at < y * image.width + x1 - INSIDE; at++)
        light.data[at] = 255 - (image.data[at] as number);
  return light;
}
