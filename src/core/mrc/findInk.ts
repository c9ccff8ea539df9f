import type { GrayImage } from '../ocr/picture/grayImage';
import { type CellGrid, gridOf, lowestAround, sumAround } from './cells';

/** Less than that between ink and paper is left to the background. */
const LEAST_CONTRAST = 40;
/** What is as pale is ink only as a stroke: as an area it is a ground for other inks. */
const PALE = 90;
/** Around a broad stroke, paper is looked for in so many cells. */
const PAPER_REACH = 4;
/** More changes between ink and paper in a row of a cell belong to the dots of a printed picture. */
const MOST_CHANGES = 3.2;
/** How much closer a picture has to be. Among pictures what is as close is one: their sharp details would stand out. */
const CLOSER = { alone: 2.2, amongPictures: 0.8 };

/** 1 for each pixel of text, lines and strokes, be they pale. Pictures and even areas are no ink. */
export function findInk(page: GrayImage): Uint8Array {
  const ink = strokesOf(page);
  leaveOutPictures(page, ink);
  return ink;
}

/** What is closer to the darkest around it than to the paper. */
function strokesOf(page: GrayImage): Uint8Array {
  const { width, height, data: levels } = page;
  const papers = gridOf(page, 8);
  // Squares no wider than the blurred edge of a stroke: a thin one beside it, or one of a pencil, is not measured by
  // it.
  const strokes = gridOf(page, 2);
  // Upside down, so that both look for the lowest.
  const brightest = new Uint8Array(papers.columns * papers.rows).fill(255);
  const darkest = new Uint8Array(strokes.columns * strokes.rows).fill(255);
  for (let y = 0, at = 0; y < height; y++) {
    const [paperRow, strokeRow] = [(y >> 3) * papers.columns, (y >> 1) * strokes.columns];
    for (let x = 0; x < width; x++, at++) {
      const level = levels[at] as number;
      const [paper, stroke] = [paperRow + (x >> 3), strokeRow + (x >> 1)];
      if (255 - level < (brightest[paper] as number)) brightest[paper] = 255 - level;
      if (level < (darkest[stroke] as number)) darkest[stroke] = level;
    }
  }
  const paperAt = lowestAround(papers, brightest, PAPER_REACH);
  // Without strokes, but with all that is broader, such as the colour of a highlighter.
  const groundAt = upsideDown(lowestAround(papers, upsideDown(lowestAround(papers, brightest, 2)), 3));
  const strokeAt = lowestAround(strokes, darkest, 1);

  const ink = new Uint8Array(levels.length);
  for (let y = 0, at = 0; y < height; y++) {
    const [paperRow, strokeRow] = [(y >> 3) * papers.columns, (y >> 1) * strokes.columns];
    for (let x = 0; x < width; x++, at++) {
      const paper = 255 - (paperAt[paperRow + (x >> 3)] as number);
      const level = levels[at] as number;
      const contrast = paper - level;
      if (contrast < LEAST_CONTRAST / 2) continue;
      if (contrast < PALE && 2 * (255 - (groundAt[paperRow + (x >> 3)] as number) - level) < contrast) continue;
      const stroke = strokeAt[strokeRow + (x >> 1)] as number;
      if (paper - stroke >= LEAST_CONTRAST && 2 * level < paper + stroke) ink[at] = 1;
    }
  }
  return ink;
}

const upsideDown = (levels: Uint8Array) => levels.map(level => 255 - level);

/**
 * Ink in one colour on even paper is one way to show a part of the page, a coarse picture the other. Each part gets the
 * one that comes closer to it.
 */
function leaveOutPictures(page: GrayImage, ink: Uint8Array) {
  const { width, height } = page;
  const grid = gridOf(page, 8);
  const isPicture = picturesOf(page, ink, grid);
  for (let y = 0, at = 0; y < height; y++) {
    const row = (y >> 3) * grid.columns;
    for (let x = 0; x < width; x++, at++) if (ink[at] && isPicture[row + (x >> 3)]) ink[at] = 0;
  }
}

function picturesOf({ width, height, data: levels }: GrayImage, ink: Uint8Array, grid: CellGrid): Uint8Array {
  const table = () => new Float32Array(grid.columns * grid.rows);
  // Sums over the ink, and how far each of the two ways is from the page.
  const [counts, sums, squares, changes] = [table(), table(), table(), table()];
  const [paperErrors, pictureErrors] = [table(), table()];
  // The picture has one colour for each quarter of a cell.
  for (let top = 0; top < height; top += 4) {
    for (let left = 0; left < width; left += 4) {
      const [right, bottom] = [Math.min(left + 4, width), Math.min(top + 4, height)];
      if (!hasInk(ink, width, left, right, top, bottom)) continue;
      let [inkCount, inkSum, inkSquares, paperSum, paperSquares, turns] = [0, 0, 0, 0, 0, 0];
      for (let y = top; y < bottom; y++) {
        for (let x = left, at = y * width + left; x < right; x++, at++) {
          const level = levels[at] as number;
          if (ink[at]) {
            inkCount++;
            inkSum += level;
            inkSquares += level * level;
          } else {
            paperSum += level;
            paperSquares += level * level;
          }
          if (x > left && ink[at] !== ink[at - 1]) turns++;
        }
      }
      const cell = (top >> 3) * grid.columns + (left >> 3);
      const count = (right - left) * (bottom - top);
      counts[cell] = (counts[cell] as number) + inkCount;
      sums[cell] = (sums[cell] as number) + inkSum;
      squares[cell] = (squares[cell] as number) + inkSquares;
      changes[cell] = (changes[cell] as number) + turns;
      const paperError = count > inkCount ? paperSquares - paperSum ** 2 / (count - inkCount) : 0;
      paperErrors[cell] = (paperErrors[cell] as number) + paperError;
      const pictureError = inkSquares + paperSquares - (inkSum + paperSum) ** 2 / count;
      pictureErrors[cell] = (pictureErrors[cell] as number) + pictureError;
    }
  }

  const around = (values: Float32Array) => sumAround(grid, values, 2);
  const [inkCounts, inkSums, inkSquares, turns] = [around(counts), around(sums), around(squares), around(changes)];
  const [paper, picture] = [around(paperErrors), around(pictureErrors)];
  const errors = inkCounts.map((count, cell) => {
    const inkError = count && (inkSquares[cell] as number) - (inkSums[cell] as number) ** 2 / count;
    return (inkError + (paper[cell] as number)) / ((picture[cell] as number) + count + 1);
  });
  const closerCells = counts.map((count, cell) => (count && (errors[cell] as number) > 1 ? 1 : 0));
  const pictures = sumAround(grid, closerCells, 5);
  return Uint8Array.from(counts, (_, cell) => {
    const isAmongPictures = (pictures[cell] as number) > 0.4 * 11 ** 2;
    const isPicture = (errors[cell] as number) > (isAmongPictures ? CLOSER.amongPictures : CLOSER.alone);
    return isPicture || (turns[cell] as number) > 25 * 8 * MOST_CHANGES ? 1 : 0;
  });
}

/** Most of a page has none. */
function hasInk(ink: Uint8Array, width: number, left: number, right: number, top: number, bottom: number) {
  for (let y = top; y < bottom; y++)
    for (let at = y * width + left; at < y * width + right; at++) if (ink[at]) return true;
  return false;
}
