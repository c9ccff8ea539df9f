import { weightedMedian } from '../../../shared/weightedMedian';
import { invertMatrix, type Matrix, multiplyMatrices, type Point, transformRect } from '../../geometry/geometry';
import { readingMatrix } from '../../geometry/viewGeometry';
import { reachOf } from '../../text/glyphs/letterShape';
import type { OcrWord } from '../../text/ocrWord';
import type { TextPiece } from '../../text/textPiece';

export interface OcrLine {
  size: number;
  /** From the line's own space to page space: it runs to the right from (0, 0), in points. */
  matrix: Matrix;
  /** `rise` is how far above the baseline a word stands when the page lies askew. */
  words: readonly { word: OcrWord; text: string; start: number; end: number; rise: number }[];
}

/** Where its line runs to the right, or nearly so. How far it reaches from its baseline is told in shares of its size. */
interface Upright extends OcrWord {
  word: OcrWord;
  above: number;
  below: number;
}

/** Between two lines of a page that lies askew. Less than a third of a degree is no slope. */
const LEAST_SLOPE = 0.005;
const TURNS = [0, 90, 180, 270] as const;

/**
 * The lines that recognised words form, in the order of reading, in which the words come too. Boxes hug the letters of
 * their words, and the page may be turned or lie askew: here, a line has one size and one baseline.
 */
export function ocrLines(words: readonly OcrWord[]): OcrLine[] {
  const written = words.filter(({ text }) => text.trim());
  const turn = readingTurn(written);
  const toReading = readingMatrix(turn);
  const upright = written.map(word => {
    const text = word.text.trim();
    return { word, text, rect: transformRect(toReading, word.rect), ...reachOf(text) };
  });
  const lines = cutIntoLines(upright);
  const slope = slopeOf(lines);
  const toPage = invertMatrix(toReading);
  return lines.map(line => placeLine(line, slope, toPage));
}

type Placed = Pick<OcrWord, 'rect'>;
const widthOf = ({ rect }: Placed) => rect[2] - rect[0];
const heightOf = ({ rect }: Placed) => rect[3] - rect[1];

/** The turn of the page at which its words read upright. Long words tell their axis, the order of the words the rest. */
export function readingTurn(words: readonly OcrWord[]): TextPiece['rotation'] {
  const long = words.filter(({ text }) => text.length > 2);
  const lying = long.filter(box => widthOf(box) > heightOf(box)).length;
  const axis = 2 * lying >= long.length ? 0 : 90;
  const votes = (turn: number) => {
    const placed = words.map(({ rect }) => ({ rect: transformRect(readingMatrix(turn), rect) }));
    return placed.filter((box, at) => {
      const last = placed[at - 1];
      return last && (isOnLineOf(last, box) ? box.rect[0] > last.rect[0] : box.rect[1] < last.rect[1]);
    }).length;
  };
  const [first = 0, opposite = 0] = TURNS.filter(turn => turn % 180 === axis);
  return votes(opposite) > votes(first) ? opposite : first;
}

/** Whether two words that follow each other share half of the height of the smaller one. */
function isOnLineOf(a: Placed, b: Placed) {
  const common = Math.min(a.rect[3], b.rect[3]) - Math.max(a.rect[1], b.rect[1]);
  return common > Math.min(heightOf(a), heightOf(b)) / 2;
}

function cutIntoLines(boxes: readonly Upright[]): Upright[][] {
  const lines: Upright[][] = [];
  for (const box of boxes) {
    const line = lines.at(-1);
    // Next to a dash or a full stop, the word before that tells more.
    const near = line?.slice(-2) ?? [];
    const isNext = near.some(last => isOnLineOf(last, box)) && near.every(last => box.rect[0] > last.rect[0]);
    if (line && isNext) line.push(box);
    else lines.push([box]);
  }
  return lines;
}

/** How fast the lines rise. Long ones tell it best, and each guess makes the next one better. */
function slopeOf(lines: readonly Upright[][]): number {
  const long = lines.filter(line => lengthOf(line) > 10 * heightOf(line[0] as Upright));
  let slope = 0;
  for (let guess = 0; guess < 3; guess++) {
    slope = weightedMedian(long.map(line => [slopeThrough(baselineOf(line, slope).points), lengthOf(line)]));
  }
  return Math.abs(slope) < LEAST_SLOPE ? 0 : slope;
}

const lengthOf = (line: readonly Upright[]) => (line.at(-1)?.rect[2] ?? 0) - (line[0]?.rect[0] ?? 0);

/** The size of a line that rises so, and where the middle of each word stands on it. */
function baselineOf(line: readonly Upright[], slope: number): { size: number; points: Point[] } {
  const words = line.map(({ text, rect: [x1, y1, x2, y2], above, below }) => {
    // A box is higher by as much as its word rises.
    const rise = Math.min(Math.abs(slope) * (x2 - x1), 0.7 * (y2 - y1));
    return { text, x: (x1 + x2) / 2, bottom: y1 + rise / 2, below, size: (y2 - y1 - rise) / (above - below) };
  });
  const size = Math.max(weightedMedian(words.map(word => [word.size, word.text.length])), 1);
  return { size, points: words.map(({ x, bottom, below }) => [x, bottom - below * size]) };
}

/** Of the line that fits the points best. */
function slopeThrough(points: readonly Point[]): number {
  const mean = (axis: 0 | 1) => points.reduce((sum, point) => sum + point[axis], 0) / points.length;
  const [x, y] = [mean(0), mean(1)];
  const across = points.reduce((sum, point) => sum + (point[0] - x) ** 2, 0);
  return across && points.reduce((sum, point) => sum + (point[0] - x) * (point[1] - y), 0) / across;
}

function placeLine(line: readonly Upright[], slope: number, toPage: Matrix): OcrLine {
  const left = line[0]?.rect[0] ?? 0;
  const { size, points } = baselineOf(line, slope);
  const base = weightedMedian(points.map(([x, y], index) => [y - slope * (x - left), line[index]?.text.length ?? 0]));
  return {
    size,
    matrix: multiplyMatrices([1, 0, 0, 1, left, base], toPage),
    words: line.map(({ word, text, rect: [x1, , x2] }) => ({
      word,
      text,
      start: x1 - left,
      end: x2 - left,
      rise: slope * ((x1 + x2) / 2 - left),
    })),
  };
}
