/*
 * Turns one block of scanned lines, with the face found for each, into the position, size, colours
 * and alignment of a text that can replace it. Measuring happens in pixels of the picture; lengths
 * are then divided by `scale` to give points, and positions go through `toPage`. The block's
 * common size is settled first, because the lines, their starts and the fallback line spacing
 * depend on it.
 */
import type { Rgb } from '../../../../core/geometry/color';
import {
  applyLinear,
  applyMatrix,
  boundsOf,
  type Matrix,
  type Point,
  rectCorners,
} from '../../../../core/geometry/geometry';
import type { GrayImage } from '../../../../core/ocr/picture/grayImage';
import { isInk, shadeAt } from '../../../../core/ocr/picture/ink';
import { type PixelBox, surround } from '../../../../core/ocr/picture/pixelBox';
import { roomBeside } from '../../../../core/ocr/picture/roomBeside';
import type { ScanInfo } from '../../../../core/text/scans/scanInfo';
import { penOf } from '../../pictures/canvas';
import { type Face, fitted, leftOf } from './faces';
import type { BlockInFaces } from './findFonts';
import { baseAt, boxOf } from './inkedBlocks';

interface ScanPicture {
  canvas: OffscreenCanvas;
  /** The same in grey. */
  image: GrayImage;
  /**
   * From pixels to points of the page. Both axes must scale alike, as `scale` is taken from the x
   * axis alone.
   */
  toPage: Matrix;
  /** See `findFonts`. */
  bleed: number;
}

/** All that a text needs to take the place of a block; nothing when its fonts draw none of it. */
export function describeLook(
  { canvas, image, toPage, bleed }: ScanPicture,
  { block, faces }: BlockInFaces,
): ScanInfo | undefined {
  const { lines, longest, tone } = block;
  /** Pixels in a point. */
  const scale = 1 / Math.hypot(toPage[0], toPage[1]);
  const sizes = lines.map((line, at) => fitted(line.words, faces[at] as Face, bleed).size);
  // Lines of which nothing could be drawn have size 0 and are left out; if none remains, the
  // median is 0 and the block is given up.
  const middle = median(sizes.filter(size => size > 0)) / scale;
  if (!middle) return undefined;
  const size = likelySize(middle);
  // `longest` has to be the very object in `lines`: a copy would not be found, and there would be
  // no face.
  const face = faces[lines.indexOf(longest)] as Face;

  const described = lines.map((line, at) => {
    const own = (sizes[at] as number) / scale;
    // With a middle of 11.1, a line of 11.4 is within 4 % and takes the block's 11, while one of
    // 14.1 gets its own 14. A line without a size takes the block's.
    const ownSize = Math.abs(own - middle) > LIKE_SIZE * middle && own ? likelySize(own) : size;
    const { x0, x1 } = boxOf(line);
    // Half the bleed lies on each side of the ink. Taking off the gap before the first letter as
    // well gives the point where writing begins, not where ink does.
    const start = x0 + bleed / 2 - leftOf(line.text, faces[at] as Face) * ownSize * scale;
    const [x, y] = applyMatrix(toPage, [start, baseAt(line, start)]);
    const { before, after } = roomBeside(image, boxOf(line), tone);
    return {
      x,
      y,
      width: (x1 - bleed / 2 - start) / scale,
      bold: (faces[at] as Face).bold,
      size: ownSize,
      ...(before && { before: before / scale }),
      ...(after && { after: after / scale }),
    };
  });
  const bases = lines.map(line => baseAt(line, boxOf(line).x0));
  const steps = bases.slice(1).map((base, at) => base - (bases[at] as number));

  // Added once around what is erased and twice around what `paper` is read from, so that a strip
  // beyond the erased area counts too.
  const margin = Math.ceil(0.8 * scale);
  const erased = grown(surround(lines.map(boxOf)), margin);
  const corners = rectCorners([erased.x0, erased.y0, erased.x1, erased.y1]).map(corner => applyMatrix(toPage, corner));
  // One point along the line, so a vector of length 1. Upright text gives exactly [1, 0] after
  // rounding and needs no `direction`; only a slanted one, with both parts non-zero, needs
  // `eraseCorners`.
  const [dx, dy] = applyLinear(toPage, [scale, 0]);
  const direction: Point = [near(dx), near(dy)];
  return {
    erase: boundsOf(corners),
    ...(direction[0] && direction[1] && { eraseCorners: corners }),
    lines: described,
    lineSpacing: steps.length ? median(steps) / scale : 1.2 * size,
    family: face.family.name,
    bold: face.bold,
    italic: face.italic,
    size,
    align: alignmentOf(lines.map(boxOf), scale),
    color: colorIn(canvas, boxOf(longest), shade => isInk(shade, tone), tone.isLight ? 0.9 : 0.1),
    paper: colorIn(canvas, grown(erased, margin), shade => !isInk(shade, tone)),
    ...(direction[0] !== 1 && { direction }),
  };
}

/** Documents are written in whole and half points, which are hit by so much. */
const ROUNDED = 0.15;
/** Within a block. */
const LIKE_SIZE = 0.04;

function likelySize(size: number) {
  // 11.1 becomes 11, but 11.3 is 0.2 from 11.5 and stays 11.3.
  const half = Math.round(2 * size) / 2;
  return Math.abs(size - half) <= ROUNDED ? half : Math.round(10 * size) / 10;
}

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;
const near = (value: number) => Math.round(value * 1e6) / 1e6 || 0;

const grown = ({ x0, y0, x1, y1 }: PixelBox, margin: number): PixelBox => ({
  x0: x0 - margin,
  y0: y0 - margin,
  x1: x1 + margin,
  y1: y1 + margin,
});

const spread = (values: readonly number[]) => Math.max(...values) - Math.min(...values);

function alignmentOf(boxes: readonly PixelBox[], scale: number): ScanInfo['align'] {
  const quarter = scale / 4;
  // Left edges may differ by two points, right edges and centres by less than one. Left is tested
  // first, so justified text counts as left.
  if (boxes.length < 2 || spread(boxes.map(({ x0 }) => x0)) <= 8 * quarter) return 'left';
  if (spread(boxes.map(({ x1 }) => x1)) < 4 * quarter) return 'right';
  return spread(boxes.map(({ x0, x1 }) => (x0 + x1) / 2)) < 4 * quarter ? 'center' : 'left';
}

/** In rows and columns: a colour fills more than one pixel. */
const EVERY = 2;

/** The median of each channel over the pixels of some shades, or another rank: the edges of letters are paler than their ink. */
function colorIn(
  canvas: OffscreenCanvas,
  { x0, y0, x1, y1 }: PixelBox,
  isWanted: (shade: number) => boolean,
  rank = 0.5,
): Rgb {
  const width = x1 - x0;
  const { data } = penOf(canvas).getImageData(x0, y0, width, y1 - y0);
  // Three histograms in a row: red from 0, green from 256, blue from 512. Each channel is ranked
  // by itself, so the result may be a colour that no single pixel has.
  const counts = new Uint32Array(3 * 256);
  let count = 0;
  for (let row = 0; row < y1 - y0; row += EVERY) {
    for (let at = 4 * row * width; at < 4 * (row + 1) * width; at += 4 * EVERY) {
      const [red, green, blue] = [data[at] as number, data[at + 1] as number, data[at + 2] as number];
      // Beside the page there is nothing.
      if (!data[at + 3] || !isWanted((299 * red + 587 * green + 114 * blue) / 1000)) continue;
      count++;
      counts[red] = (counts[red] as number) + 1;
      counts[256 + green] = (counts[256 + green] as number) + 1;
      counts[512 + blue] = (counts[512 + blue] as number) + 1;
    }
  }
  const channel = (at: number) => Math.max(0, shadeAt(counts.subarray(256 * at, 256 * (at + 1)), rank * count)) / 255;
  return [channel(0), channel(1), channel(2)];
}
