import { applyMatrix, type Matrix, multiplyMatrices, type Point } from '../../geometry/geometry';
import { type PagePicture, turned } from '../picture/pagePicture';
import { takeOutRules } from '../picture/ruledTables';
import type { EngineWord } from './engineWord';
import { type LanguagesToRead, meanConfidence, recognizeText, withText } from './recognizeText';
import type { ReadPicture } from './tesseract';

/** In inches. Some lines are enough, and all of the page would take ten times as long. */
const SIDE = 3;
/** With so little it is no text, however the page is turned. */
const LEAST_CONFIDENCE = 40;

/**
 * The turn at which a part of the page reads best, if it reads at any. `words` are what was read on it, right or wrong: they show where its text
 * is; the matrix leads from their pixels to those of the page.
 */
export async function likelyTurn(
  read: ReadPicture,
  picture: PagePicture,
  languages: LanguagesToRead,
  { words, matrix }: { words: readonly EngineWord[]; matrix: Matrix },
  leastConfidence = LEAST_CONFIDENCE,
): Promise<number | undefined> {
  const side = Math.min(Math.round(SIDE * picture.dpi), picture.width, picture.height);
  const middles = words.map(({ bbox: { x0, y0, x1, y1 } }) => applyMatrix(matrix, [(x0 + x1) / 2, (y0 + y1) / 2]));
  const [x, y] = densest(middles, side / 2);
  const within = (place: number, length: number) => Math.round(Math.max(0, Math.min(length - side, place - side / 2)));
  const toPart: Matrix = [1, 0, 0, 1, -within(x, picture.width), -within(y, picture.height)];

  let best: { turn?: number; confidence: number } = { confidence: leastConfidence };
  for (const turn of [0, 90, 270, 180]) {
    const { matrix, size } = turned({ width: side, height: side }, turn);
    const image = picture.draw(multiplyMatrices(toPart, matrix), size);
    takeOutRules(image, picture.dpi);
    const reading = await recognizeText(read, { image, dpi: picture.dpi, layout: 'block' }, languages);
    const confidence = meanConfidence(withText(reading));
    if (confidence > best.confidence) best = { turn, confidence };
  }
  return best.turn;
}

/** The point that has the most others around it. */
function densest(points: readonly Point[], reach: number): Point {
  const isNear = ([x, y]: Point, other: Point) => Math.abs(x - other[0]) < reach && Math.abs(y - other[1]) < reach;
  let best = { point: points[0] ?? ([0, 0] as const), count: 0 };
  // On a page of garbage there are thousands.
  const every = Math.ceil(points.length / 500);
  for (const point of points.filter((_, index) => index % every === 0)) {
    const count = points.filter(other => isNear(point, other)).length;
    if (count > best.count) best = { point, count };
  }
  return best.point;
}
