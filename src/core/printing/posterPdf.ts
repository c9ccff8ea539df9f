import { dashes } from '../comments/file/contentPaths';
import { boxPath, operator } from '../content/writeContent';
import type { Rect } from '../geometry/geometry';
import { t } from '../i18n';
import type { PDFPage } from '../pdf/pdflib';
import { pageFrame, printedSize } from './pageFrame';
import { placePage } from './placePage';
import { type PosterGrid, posterGrid, stepOf } from './posterGrid';
import type { PosterOptions } from './printLayout';
import type { Face, PrintedPage, Sheet } from './sheet';
import { MARGIN, mm, orientedSheet } from './sheetFormats';

const GREY = 0.45;

/** A damaged setting may ask for more sheets than fit into memory. */
const MOST_SHEETS = 100_000;

interface Poster {
  page: PrintedPage;
  /** Among those that are printed, from 1. */
  number: number;
  grid: PosterGrid;
}

/** Each page enlarged over several sheets, row by row from the upper left. */
export function posterPdf(pages: readonly PDFPage[], options: PosterOptions): Face[] {
  const posters = pages.map((source, index): Poster => {
    const page = pageFrame(source);
    const { width, height } = printedSize(page);
    return { page, number: index + 1, grid: posterGrid(width, height, options) };
  });
  const sheets = posters.reduce((sum, { grid }) => sum + grid.columns * grid.rows, 0);
  if (!(sheets <= MOST_SHEETS))
    throw new Error(
      t('Cette affiche prendrait trop de feuilles : réduisez l’agrandissement ou choisissez une feuille plus grande.'),
    );

  return posters.flatMap(poster => {
    const { columns, rows, landscape } = poster.grid;
    const size = orientedSheet(options, landscape);
    return Array.from({ length: columns * rows }, (_, index): Face => {
      const [row, column] = [Math.floor(index / columns), index % columns];
      const draw = (sheet: Sheet) => {
        drawPart(sheet, poster.page, row, column, options);
        if (options.marks) drawGlueMarks(sheet, poster, row, column, options.overlap);
      };
      return { ...size, pages: [poster.page.page], draw };
    });
  });
}

function drawPart(sheet: Sheet, page: PrintedPage, row: number, column: number, { scale, overlap }: PosterOptions) {
  const { width, height } = sheet;
  const shown = printedSize(page);
  const left = MARGIN - column * stepOf(width, overlap);
  const top = height - MARGIN + row * stepOf(height, overlap);
  const enlarged: Rect = [left, top - (shown.height * scale) / 100, left + (shown.width * scale) / 100, top];
  sheet.write('q', boxPath([MARGIN, MARGIN, width - MARGIN, height - MARGIN]), 'W n');
  placePage(sheet, page, page.rotation, enlarged);
  sheet.write('Q');
}

/** Where the pictures begin that are glued on to the right and below, and which sheet this is. */
function drawGlueMarks(sheet: Sheet, { number, grid }: Poster, row: number, column: number, overlap: number) {
  const { columns, rows } = grid;
  const [right, top] = [sheet.width - MARGIN, sheet.height - MARGIN];
  const nextX = right - mm(overlap);
  const nextY = MARGIN + mm(overlap);
  sheet.write('q', operator('G', GREY), operator('w', 0.3), dashes([3, 3]));
  if (column < columns - 1) sheet.write(operator('m', nextX, MARGIN), operator('l', nextX, top), 'S');
  if (row < rows - 1) sheet.write(operator('m', MARGIN, nextY), operator('l', right, nextY), 'S');
  sheet.write('Q');

  const text = t('Affiche {x} — rangée {x2}/{rows}, colonne {x3}/{columns}', {
    x: number,
    x2: row + 1,
    rows,
    x3: column + 1,
    columns,
  });
  // As near to the picture as it can be: further out, many printers leave the paper white.
  sheet.print({ text, x: MARGIN, y: MARGIN - 5, size: 6, grey: GREY });
}
