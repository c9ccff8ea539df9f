import { dashes, pathOf } from '../comments/file/contentPaths';
import { boxPath, operator } from '../content/writeContent';
import type { Point } from '../document/geometry';
import { t } from '../i18n';
import { MARGIN } from './fitToSheets';
import { placeShown, shownSize } from './placeShown';
import type { PosterOptions } from './printLayout';
import type { Face, PrintedPage, Sheet } from './sheet';
import { mm, sheetSize } from './sheetFormats';

interface PosterGrid {
  columns: number;
  rows: number;
  landscape: boolean;
}

const GREY = 0.45;

/** A damaged setting may ask for more sheets than fit into memory. */
const MOST_SHEETS = 100_000;

/** How far the next sheet's picture lies from this one's: they share the overlap. */
const stepOf = (side: number, overlap: number) => side - 2 * MARGIN - mm(overlap);

/** The fewest sheets for an enlarged page, upright ones if that makes no difference. */
export function posterGrid(width: number, height: number, options: PosterOptions): PosterGrid {
  const { scale, overlap } = options;
  const [short, long] = sheetSize(options.sheet, options.customSize);
  if (!(stepOf(short, overlap) > 0)) throw new Error(t('Marges ou gouttières trop grandes pour cette feuille.'));
  const count = (length: number, side: number) =>
    Math.max(1, Math.ceil(((length * scale) / 100 - mm(overlap)) / stepOf(side, overlap) - 1e-6));
  const upright = { columns: count(width, short), rows: count(height, long), landscape: false };
  const wide = { columns: count(width, long), rows: count(height, short), landscape: true };
  return upright.columns * upright.rows <= wide.columns * wide.rows ? upright : wide;
}

interface Poster {
  page: PrintedPage;
  /** Among those that are printed, from 1. */
  number: number;
  grid: PosterGrid;
}

/** Each page enlarged over several sheets, row by row from the upper left. */
export function posterPdf(pages: readonly PrintedPage[], options: PosterOptions): Face[] {
  const posters = pages.map((page, index): Poster => {
    const { width, height } = shownSize(page);
    return { page, number: index + 1, grid: posterGrid(width, height, options) };
  });
  const sheets = posters.reduce((sum, { grid }) => sum + grid.columns * grid.rows, 0);
  if (!(sheets <= MOST_SHEETS))
    throw new Error(t('Cette affiche prendrait trop de feuilles : réduisez l’agrandissement.'));

  const [short, long] = sheetSize(options.sheet, options.customSize);
  return posters.flatMap(poster => {
    const { columns, rows, landscape } = poster.grid;
    const [width, height] = landscape ? [long, short] : [short, long];
    return Array.from({ length: columns * rows }, (_, index) => ({
      width,
      height,
      draw: (sheet: Sheet) => drawTile(sheet, poster, Math.floor(index / columns), index % columns, options),
    }));
  });
}

function drawTile(
  sheet: Sheet,
  { page, number, grid: { columns, rows } }: Poster,
  row: number,
  column: number,
  { scale, overlap, marks }: PosterOptions,
) {
  const { width, height } = sheet;
  const enlargement = scale / 100;
  const x = MARGIN - column * stepOf(width, overlap);
  const top = height - MARGIN + row * stepOf(height, overlap);
  const [right, upper] = [width - MARGIN, height - MARGIN];

  sheet.write('q', boxPath([MARGIN, MARGIN, right, upper]), 'W n');
  sheet.paint(page, placeShown(page, [x, top - shownSize(page).height * enlargement], enlargement));
  sheet.write('Q');
  if (!marks) return;

  // Where the next picture begins that is glued on.
  const lines: [Point, Point][] = [];
  const [nextColumn, nextRow] = [right - mm(overlap), MARGIN + mm(overlap)];
  if (column < columns - 1)
    lines.push([
      [nextColumn, MARGIN],
      [nextColumn, upper],
    ]);
  if (row < rows - 1)
    lines.push([
      [MARGIN, nextRow],
      [right, nextRow],
    ]);
  sheet.write(
    'q',
    operator('G', GREY),
    operator('w', 0.3),
    dashes([3, 3]),
    ...lines.map(line => pathOf(line)),
    'S',
    'Q',
  );
  const text = t('Affiche {x} — rangée {x2}/{rows}, colonne {x3}/{columns}', {
    x: number,
    x2: row + 1,
    rows,
    x3: column + 1,
    columns,
  });
  sheet.print({ text, x: MARGIN, y: MARGIN - 5, size: 6, grey: GREY });
}
