/*
 * Merges the pictures of a page into its rows, from the top down. The pictures wait in one queue
 * sorted by their upper edge, and each step takes from its front those that are due, so the blocks
 * have to come in the same order. Positions count from the bottom of the page: a greater y is
 * higher up.
 */
import type { DocxImage } from '../pages/exportPage';
import type { PageBlock } from './pageBlocks';
import type { SheetRow } from './pageCells';
import type { AnchoredImage } from './sheetDrawing';

/** Of the lowest rows, in points: those of LibreOffice. Excel makes them 15 high. */
const ROW_HEIGHT = 12.7;

interface Content {
  rows: SheetRow[];
  images: AnchoredImage[];
}

/** The rows of a page with its pictures: each has rows of its own, or stands beside the table that goes on around it. */
export function withPictures({
  blocks,
  rows,
  images,
}: {
  blocks: readonly PageBlock[];
  rows: readonly SheetRow[][];
  images: readonly DocxImage[];
}): Content {
  const content: Content = { rows: [], images: [] };
  const left = images.toSorted((a, b) => b.rect[3] - a.rect[3]);
  const add = ({ rect: [x1, y1, x2, y2], file }: DocxImage, row: number, column: number) => {
    content.images.push({ row, column, file, width: x2 - x1, height: y2 - y1 });
    // The first row below the picture: one 100 points high takes 8 rows, as 7.9 is rounded up.
    return row + Math.ceil((y2 - y1) / ROW_HEIGHT);
  };
  const fillTo = (end: number) => {
    while (content.rows.length < end) content.rows.push([]);
  };
  const addAbove = (y: number) => {
    while (left[0] && left[0].rect[3] >= y) fillTo(add(left.shift() as DocxImage, content.rows.length, 0));
  };
  for (const [index, { lines, isTable }] of blocks.entries()) {
    const [first, last] = [lines[0]?.y ?? 0, lines.at(-1)?.y ?? 0];
    const inBlock = rows[index] ?? [];
    addAbove(first);
    if (isTable) {
      const width = Math.max(...inBlock.map(row => row.length));
      let free = 0;
      while (left[0] && left[0].rect[3] >= last) {
        const { rect } = left[0];
        const row = lines.filter(({ y }) => y > rect[3]).length;
        // The rows of the table are added after this loop, so the length is still the index of its
        // first row. A picture that would overlap the one before moves down to the first free row.
        free = add(left.shift() as DocxImage, Math.max(free, content.rows.length + row), width);
      }
      content.rows.push(...inBlock);
      fillTo(free);
    } else {
      for (const [at, row] of inBlock.entries()) {
        addAbove(lines[at]?.y ?? 0);
        content.rows.push(row);
      }
    }
  }
  // Takes what is left below the last line, or every picture of a page without blocks.
  addAbove(-Infinity);
  return content;
}
