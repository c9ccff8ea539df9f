import type { GrayImage } from '../picture/grayImage';
import { drawnShade } from '../picture/ink';
import type { PixelBox } from '../picture/pixelBox';
import type { EngineLine } from './tesseract';

/** With the sign of its currency, or without. */
const AMOUNT = /^\d[\d.,]*[€$£%]?$/;

// In heights of the amount.
/** Before the word, how far away a sign may begin. */
const FARTHEST = 0.8;
/** Between the sign and the first digit. */
const WIDEST_GAP = 0.25;
const [SHORTEST, LONGEST] = [0.2, 0.8];
const THICKEST = 0.25;
/** From the top, where the middle of the sign stands. */
const [HIGHEST, LOWEST] = [0.35, 0.8];

/** The minus before an amount in small print is no more than a few pixels: the engine leaves it out. */
export function readSigns(image: GrayImage, lines: readonly EngineLine[]): readonly EngineLine[] {
  const shade = drawnShade(image);
  let hasSigns = false;
  const all = lines.map(line => ({
    ...line,
    words: line.words.map((word, at) => {
      const before = line.words[at - 1]?.bbox;
      const sign = AMOUNT.test(word.text) ? signBefore(image, word.bbox, before?.x1 ?? -1, shade) : undefined;
      if (sign === undefined) return word;
      hasSigns = true;
      return { ...word, text: `-${word.text}`, bbox: { ...word.bbox, x0: Math.min(sign, word.bbox.x0) } };
    }),
  }));
  return hasSigns ? all : lines;
}

/** Where a short level stroke begins that stands alone before the first digit, in the box of the word or just beside it. */
function signBefore({ width, data }: GrayImage, { x0, x1, y0, y1 }: PixelBox, after: number, shade: number) {
  const height = y1 - y0;
  function inked(x: number) {
    const rows: number[] = [];
    for (let y = y0; y <= y1; y++) if ((data[y * width + x] as number) < shade) rows.push(y);
    return rows;
  }
  function nextInk(x: number) {
    while (x < x1 && !inked(x).length) x++;
    return x;
  }
  const start = nextInk(Math.max(after + 1, 0, Math.ceil(x0 - FARTHEST * height)));
  let end = start;
  const rows: number[] = [];
  for (let column = inked(end); column.length && end < x1; column = inked(++end)) rows.push(...column);
  const length = end - start;
  const [top, bottom] = [Math.min(...rows), Math.max(...rows)];
  const middle = ((top + bottom) / 2 - y0) / height;
  const isSign =
    length >= SHORTEST * height &&
    length <= LONGEST * height &&
    bottom - top + 1 <= Math.max(3, THICKEST * height) &&
    middle >= HIGHEST &&
    middle <= LOWEST &&
    nextInk(end) - end <= WIDEST_GAP * height;
  return isSign ? start : undefined;
}
