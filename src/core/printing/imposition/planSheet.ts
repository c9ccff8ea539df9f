import type { Rect, Size } from '../../document/geometry';
import { visualSize } from '../../document/viewGeometry';
import { t } from '../../i18n';
import { type Edges, type ImpositionOptions, wantsMarks } from '../printLayout';
import type { PrintedPage } from '../sheet';
import { mm, sheetSize } from '../sheetFormats';
import type { Grid } from './grids';
import { blankBefore, blanksOf, type Lines, linesOf, startOf } from './lines';
import { type Box, finishedBox } from './placePage';

/** A cell of all sheets. */
interface Slot {
  box: Box;
  /** For the bleed of its page: to the edge of the sheet, or halfway to the next page. */
  room: Edges;
}

/** What all sheets of an imposition have in common, in points. */
export interface SheetPlan extends Size {
  columns: Lines;
  rows: Lines;
  /** Row by row from the top. */
  slots: Slot[];
  /** Around all cells. */
  block: Rect;
  /** What is left of them around the block. */
  margins: Edges;
  ratio: readonly [x: number, y: number];
  actual: boolean;
  /** By how much a page is turned clockwise in its cell. */
  rotationOf(page: PrintedPage, upsideDown: boolean): number;
}

/** All cells become as large as the largest page needs, and lie together in the middle between the margins. */
export function planSheet(pages: readonly PrintedPage[], grid: Grid, options: ImpositionOptions): SheetPlan {
  const {
    gutter = options.kind === 'booklet' ? [0, 0] : [2.8, 2.8],
    sheetGutter = [0, 0],
    autoSheet = false,
  } = options;
  const columns = linesOf(grid.columns, mm(gutter[0]), mm(sheetGutter[0]));
  const rows = linesOf(grid.rows, mm(gutter[1]), mm(sheetGutter[1]));
  const wanted = marginsOf(options);
  const ratio = [ratioOf(options.scaleRatio?.[0]), ratioOf(options.scaleRatio?.[1])] as const;
  const actual = autoSheet || options.scaling === 'actual';

  /** The room for a page on a sheet of this size. */
  const cellOn = ({ width, height }: Size): Size => ({
    width: (width - wanted.left - wanted.right - blanksOf(columns)) / columns.count,
    height: (height - wanted.top - wanted.bottom - blanksOf(rows)) / rows.count,
  });
  /** The sheet that such cells fill. */
  const sheetAround = (cell: Size): Size => ({
    width: columns.count * cell.width + blanksOf(columns) + wanted.left + wanted.right,
    height: rows.count * cell.height + blanksOf(rows) + wanted.top + wanted.bottom,
  });
  const stretched = ({ width, height }: Size): Size => ({ width: width * ratio[0], height: height * ratio[1] });

  const shownSizes = pages.map(page => visualSize(finishedBox(page), page.rotation));
  const sheet = autoSheet
    ? sheetAround(stretched(largestOf(shownSizes)))
    : chosenSheet(shownSizes[0], grid, options, cellOn);
  const room = cellOn(sheet);
  if (!(room.width > 1 && room.height > 1)) throw new Error(t('Marges ou gouttières trop grandes pour cette feuille.'));

  const turns = (size: Size) =>
    Boolean(options.autoRotate) && !autoSheet && fitOf(onItsSide(size), room) > 1.001 * fitOf(size, room);
  const largest = stretched(largestOf(shownSizes.map(size => (turns(size) ? onItsSide(size) : size))));
  const scale = actual ? 1 : fitOf(largest, room);
  const cell: Size = { width: largest.width * scale, height: largest.height * scale };

  const width = columns.count * cell.width + blanksOf(columns);
  const height = rows.count * cell.height + blanksOf(rows);
  if (width > sheet.width + 0.5 || height > sheet.height + 0.5)
    throw new Error(
      t(
        'À leur taille réelle, les pages ne tiennent pas sur la feuille : moins de colonnes ou de rangées, une feuille plus grande, ou des pages ajustées à leur case.',
      ),
    );
  const left = between(wanted.left, wanted.right, sheet.width, width);
  const bottom = between(wanted.bottom, wanted.top, sheet.height, height);
  const block: Rect = [left, bottom, left + width, bottom + height];
  const around: Edges = {
    top: Math.max(sheet.height - block[3], 0),
    right: Math.max(sheet.width - block[2], 0),
    bottom: Math.max(bottom, 0),
    left: Math.max(left, 0),
  };

  return {
    ...sheet,
    columns,
    rows,
    slots: slotsOf(columns, rows, cell, block, around),
    block,
    margins: {
      top: Math.min(wanted.top, around.top),
      right: Math.min(wanted.right, around.right),
      bottom: Math.min(wanted.bottom, around.bottom),
      left: Math.min(wanted.left, around.left),
    },
    ratio,
    actual,
    rotationOf(page, upsideDown) {
      const turn = turns(visualSize(finishedBox(page), page.rotation)) ? 90 : 0;
      return (page.rotation + (upsideDown ? 180 : 0) + turn) % 360;
    },
  };
}

function slotsOf(columns: Lines, rows: Lines, cell: Size, [left, , , top]: Rect, around: Edges): Slot[] {
  return Array.from({ length: columns.count * rows.count }, (_, index) => {
    const column = index % columns.count;
    const row = Math.floor(index / columns.count);
    return {
      box: {
        x: left + startOf(columns, column, cell.width),
        y: top - startOf(rows, row, cell.height) - cell.height,
        ...cell,
      },
      room: {
        top: row === 0 ? around.top : blankBefore(rows, row) / 2,
        right: column === columns.count - 1 ? around.right : blankBefore(columns, column + 1) / 2,
        bottom: row === rows.count - 1 ? around.bottom : blankBefore(rows, row + 1) / 2,
        left: column === 0 ? around.left : blankBefore(columns, column) / 2,
      },
    };
  });
}

function marginsOf(options: ImpositionOptions): Edges {
  const { margin = wantsMarks(options) ? 12 : 6.35, margins } = options;
  const points = (edge: keyof Edges) => mm(Math.max(margins?.[edge] ?? margin, 0));
  return { top: points('top'), right: points('right'), bottom: points('bottom'), left: points('left') };
}

const ratioOf = (percent = 100) => Math.min(Math.max(percent, 10), 400) / 100;

const onItsSide = ({ width, height }: Size): Size => ({ width: height, height: width });

const fitOf = ({ width, height }: Size, room: Size) => Math.min(room.width / width, room.height / height);

const largestOf = (sizes: readonly Size[]): Size => ({
  width: sizes.reduce((most, { width }) => Math.max(most, width), 0),
  height: sizes.reduce((most, { height }) => Math.max(most, height), 0),
});

/** Upright or on its side: as the user says, as the grid is meant, or as the first page becomes larger. */
function chosenSheet(
  first: Size | undefined,
  { landscape }: Grid,
  { sheet, customSize, orientation = 'auto', autoRotate }: ImpositionOptions,
  cellOn: (sheet: Size) => Size,
): Size {
  const [short, long] = sheetSize(sheet, customSize);
  const [upright, wide]: [Size, Size] = [
    { width: short, height: long },
    { width: long, height: short },
  ];
  if (orientation !== 'auto') return orientation === 'landscape' ? wide : upright;
  if (landscape !== undefined) return landscape ? wide : upright;
  const fitOn = (size: Size) => {
    const page = first ?? upright;
    const fit = fitOf(page, cellOn(size));
    return autoRotate ? Math.max(fit, fitOf(onItsSide(page), cellOn(size))) : fit;
  };
  return fitOn(wide) > fitOn(upright) ? wide : upright;
}

/** In the middle between two margins, but never off the sheet. */
function between(low: number, high: number, sheet: number, block: number) {
  if (block >= sheet) return (sheet - block) / 2;
  return Math.min(Math.max(low + (sheet - low - high - block) / 2, 0), sheet - block);
}
