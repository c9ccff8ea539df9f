import type { GrayImage } from '../picture/grayImage';
import type { PixelBox } from '../picture/pixelBox';
import { shapesIn } from '../picture/shapesIn';
import type { EngineLine } from './tesseract';

/** "5,5" may be read as "555", and "23,7" as "237". */
const FIGURE = /^([-−(]*)(\d[\d.,]*)([%€)]*)$/;

/** Dates and telephone numbers have no comma. */
const NUMBER = /^(?:0|[1-9]\d*|[1-9]\d{0,2}(?:[.,]\d{3})+)[.,]\d+$/;

// In heights of a digit.
/** Lower shapes are signs. */
const LOWEST_DIGIT = 0.75;
/** Wider ones touch each other: what is left of them may look like a sign. */
const WIDEST_DIGIT = 0.95;
/** From its top, where a comma begins at the earliest. */
const HIGHEST_COMMA = 0.6;
const [SMALLEST, WIDEST] = [0.08, 0.4];
/** A point ends with the digits. */
const TAIL = 0.1;
/** Between the middles of two digits, where a comma has room: a typewriter's digits stand nearly so far apart without one. */
const LEAST_ROOM = 1.05;

/** The engine leaves out the comma of a short number, or takes it for a digit, and is sure of it. Its dot is seen. */
export function readCommas(image: GrayImage, lines: readonly EngineLine[]): readonly EngineLine[] {
  let hasCommas = false;
  const all = lines.map(line => ({
    ...line,
    words: line.words.map(word => {
      const [, before = '', digits = '', unit = ''] = FIGURE.exec(word.text) ?? [];
      const figure = digits.length > 1 ? withCommas(image, word.bbox, digits, before, unit) : undefined;
      if (!figure || figure === digits) return word;
      hasCommas = true;
      return { ...word, text: before + figure + unit };
    }),
  }));
  return hasCommas ? all : lines;
}

function withCommas(image: GrayImage, bbox: PixelBox, text: string, before: string, unit: string) {
  const read = text.replace(/\D/g, '');
  const separators = text.length - read.length;
  const shapes = shapesIn(image, bbox);
  const tallest = Math.max(...shapes.map(heightOf));
  const tall = shapes.filter(shape => heightOf(shape) >= LOWEST_DIGIT * tallest);
  const base = tall.map(({ y1 }) => y1).sort((a, b) => a - b)[Math.floor(tall.length / 2)] ?? 0;
  const height = heightOf(tall[0] ?? bbox);
  const isSign = (shape: PixelBox) =>
    shape.y0 > base - (1 - HIGHEST_COMMA) * height &&
    // What is drawn under the digits begins lower.
    shape.y0 < base &&
    shape.y1 >= base - SMALLEST * height &&
    heightOf(shape) >= SMALLEST * height &&
    widthOf(shape) >= SMALLEST * height &&
    widthOf(shape) <= WIDEST * height;
  const start = before.includes('(') ? 1 : 0;
  const digits = unit ? tall.slice(start, start + read.length) : tall.slice(start);
  if (digits.some(digit => widthOf(digit) > WIDEST_DIGIT * height)) return undefined;
  const signs = digits.flatMap((next, at) => {
    const last = digits[at - 1];
    if (!last || middleOf(next) - middleOf(last) < LEAST_ROOM * height) return [];
    const between = shapes.filter(
      shape =>
        middleOf(shape) > middleOf(last) && middleOf(shape) < middleOf(next) && heightOf(shape) >= SMALLEST * height,
    );
    const [shape] = between;
    // What has more parts is a broken digit, or a dotted line.
    if (!shape || between.length > 1 || !isSign(shape)) return [];
    return [{ at, sign: shape.y1 > base + TAIL * height ? ',' : '.' }];
  });
  if (signs.length !== separators + 1) return undefined;
  // Each sign was left out, or is one of the digits that were read.
  const isWhole = digits.length === read.length;
  const isTaken = !unit && !separators && digits.length + signs.length === read.length;
  if (!isWhole && !isTaken) return undefined;
  let figure = read;
  for (const { at, sign } of signs.toReversed())
    figure = figure.slice(0, at) + sign + figure.slice(isTaken ? at + 1 : at);
  return NUMBER.test(figure) ? figure : undefined;
}

const heightOf = ({ y0, y1 }: PixelBox) => y1 - y0;
const widthOf = ({ x0, x1 }: PixelBox) => x1 - x0;
const middleOf = ({ x0, x1 }: PixelBox) => (x0 + x1) / 2;
