import type { GrayImage } from '../ocr/grayImage';
import { aroundCells, type CellGrid, type Cells, emptyCells, gridOf, sum } from './cells';

/** Less than that between ink and paper is left to the background. */
const LEAST_CONTRAST = 40;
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
  // No wider than the blurred edge of a stroke: a thin one beside it, or one of a pencil, is not measured by it.
  const strokes = gridOf(page, 2);
  const [brightest, darkest] = [emptyCells(papers), emptyCells(strokes, 255)];
  for (let y = 0, at = 0; y < height; y++) {
    const [paperRow, strokeRow] = [(y >> 3) * papers.columns, (y >> 1) * strokes.columns];
    for (let x = 0; x < width; x++, at++) {
      const level = levels[at] as number;
      const [paper, stroke] = [paperRow + (x >> 3), strokeRow + (x >> 1)];
      if (level > (brightest[paper] as number)) brightest[paper] = level;
      if (level < (darkest[stroke] as number)) darkest[stroke] = level;
    }
  }
  const paperAt = aroundCells(papers, brightest, PAPER_REACH, Math.max);
  const strokeAt = aroundCells(strokes, darkest, 1, Math.min);

  const ink = new Uint8Array(levels.length);
  for (let y = 0, at = 0; y < height; y++) {
    const [paperRow, strokeRow] = [(y >> 3) * papers.columns, (y >> 1) * strokes.columns];
    for (let x = 0; x < width; x++, at++) {
      const paper = paperAt[paperRow + (x >> 3)] as number;
      const level = levels[at] as number;
      if (paper - level < LEAST_CONTRAST / 2) continue;
      const stroke = strokeAt[strokeRow + (x >> 1)] as number;
      if (paper - stroke >= LEAST_CONTRAST && 2 * level < paper + stroke) ink[at] = 1;
    }
  }
  return ink;
}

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
  // Sums over the ink, and how far each of the two ways is from the page.
  const tables = Array.from({ length: 6 }, () => emptyCells(grid));
  const [counts, sums, squares, changes, paperErrors, pictureErrors] = tables as [
    Cells,
    Cells,
    Cells,
    Cells,
    Cells,
    Cells,
  ];
  // The picture has one colour for each piece of a cell.
  for (let top = 0; top < height; top += 4) {
    for (let left = 0; left < width; left += 4) {
      const [right, bottom] = [Math.min(left + 4, width), Math.min(top + 4, height)];
      let [inkCount, inkSum, inkSquares, paperSum, paperSquares, turns] = [0, 0, 0, 0, 0, 0];
      for (let y = top; y < bottom; y++) {
        let before = ink[y * width + left];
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
          if (ink[at] !== before) turns++;
          before = ink[at];
        }
      }
      if (!inkCount) continue;
      const cell = (top >> 3) * grid.columns + (left >> 3);
      const count = (right - left) * (bottom - top);
      const add = (table: Cells, value: number) => {
        table[cell] = (table[cell] as number) + value;
      };
      add(counts, inkCount);
      add(sums, inkSum);
      add(squares, inkSquares);
      add(changes, turns);
      if (count > inkCount) add(paperErrors, paperSquares - paperSum ** 2 / (count - inkCount));
      add(pictureErrors, inkSquares + paperSquares - (inkSum + paperSum) ** 2 / count);
    }
  }

  const around = (table: Cells) => aroundCells(grid, table, 2, sum);
  const [inkCounts, inkSums, inkSquares, turns] = [around(counts), around(sums), around(squares), around(changes)];
  const [paper, picture] = [around(paperErrors), around(pictureErrors)];
  const errors = inkCounts.map((count, cell) => {
    const inkError = count && (inkSquares[cell] as number) - (inkSums[cell] as number) ** 2 / count;
    return (inkError + (paper[cell] as number)) / ((picture[cell] as number) + count + 1);
  });
  const closerCells = counts.map((count, cell) => (count && (errors[cell] as number) > 1 ? 1 : 0));
  const pictures = aroundCells(grid, closerCells, 5, sum);
  return Uint8Array.from(counts, (_, cell) => {
    const isAmongPictures = (pictures[cell] as number) > 0.4 * 11 ** 2;
    const isPicture = (errors[cell] as number) > (isAmongPictures ? CLOSER.amongPictures : CLOSER.alone);
    return isPicture || (turns[cell] as number) > 25 * 8 * MOST_CHANGES ? 1 : 0;
  });
}
