import type { Rect, Size } from '../../geometry/geometry';
import { t } from '../../i18n';
import { type Edges, edgesBetween, edgesOf } from '../edges';
import { printedSize } from '../pageFrame';
import { type ImpositionOptions, type Turning, wantsMarks } from '../printLayout';
import type { PrintedPage } from '../sheet';
import { mm, orientedSheet } from '../sheetFormats';
import type { Grid } from './grids';
import { blankBefore, type Lines, lengthOf, linesOf, sizeIn, startOf } from './lines';

/** A cell of all sheets. */
interface Slot {
  rect: Rect;
  /** For the bleed of its page: to the edge of the sheet, or halfway to the next page. */
  room: Edges;
}

/** What the fronts of all sheets of an imposition have in common, or their backs. In points. */
export interface SheetPlan extends Size {
  /** Of a back. */
  turned: Turning | undefined;
  columns: Lines;
  rows: Lines;
  cell: Size;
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

/** All cells become as large as any page needs that fills its own, and lie together in the middle between the margins. */
export function planSheet(
  pages: readonly PrintedPage[],
  grid: Grid,
  options: ImpositionOptions,
  turned?: Turning,
): SheetPlan {
  const { gutter = options.kind === 'booklet' ? [0, 0] : [2.8, 2.8], sheetGutter = [0, 0] } = options;
  const columns = linesOf(grid.columns, mm(gutter[0]), mm(sheetGutter[0]));
  const rows = linesOf(grid.rows, mm(gutter[1]), mm(sheetGutter[1]));
  const wanted = seenFrom(turned, marginsOf(options));
  const ratio = [ratioOf(options.scaleRatio?.[0]), ratioOf(options.scaleRatio?.[1])] as const;
  const { autoSheet = false, autoRotate = false, scaling } = options;
  const actual = autoSheet || scaling === 'actual';

  const stretched = ({ width, height }: Size): Size => ({ width: width * ratio[0], height: height * ratio[1] });
  const blockOf = (cell: Size): Size => ({
    width: lengthOf(columns, cell.width),
    height: lengthOf(rows, cell.height),
  });
  const cellOn = (sheet: Size): Size => ({
    width: sizeIn(columns, sheet.width - wanted.left - wanted.right),
    height: sizeIn(rows, sheet.height - wanted.top - wanted.bottom),
  });

  const shownSizes = pages.map(printedSize);
  const sheet = autoSheet
    ? withMargins(blockOf(stretched(largestOf(shownSizes))), wanted)
    : chosenSheet(shownSizes[0], grid, options, cellOn);
  const room = cellOn(sheet);
  if (!(room.width > 1 && room.height > 1)) throw new Error(t('Marges ou gouttières trop grandes pour cette feuille.'));

  const turns = (size: Size) => autoRotate && !autoSheet && fitOf(onItsSide(size), room) > 1.001 * fitOf(size, room);
  const placed = shownSizes.map(size => stretched(turns(size) ? onItsSide(size) : size));
  // One large plan makes no other page smaller.
  const cell = largestOf(actual ? placed : placed.map(size => fitted(size, room)));
  const block = placedBlock(blockOf(cell), sheet, wanted);
  const around = edgesBetween(block, [0, 0, sheet.width, sheet.height]);

  return {
    ...sheet,
    turned,
    columns,
    rows,
    cell,
    slots: slotsOf(columns, rows, cell, block, around),
    block,
    margins: edgesOf(edge => Math.min(wanted[edge], around[edge])),
    ratio,
    actual,
    rotationOf: (page, upsideDown) =>
      (page.rotation + (upsideDown ? 180 : 0) + (turns(printedSize(page)) ? 90 : 0)) % 360,
  };
}

function slotsOf(columns: Lines, rows: Lines, cell: Size, [left, , , top]: Rect, around: Edges): Slot[] {
  return Array.from({ length: columns.count * rows.count }, (_, index) => {
    const column = index % columns.count;
    const row = Math.floor(index / columns.count);
    const x = left + startOf(columns, column, cell.width);
    const y = top - startOf(rows, row, cell.height);
    return {
      rect: [x, y - cell.height, x + cell.width, y],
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
  return edgesOf(edge => mm(Math.max(margins?.[edge] ?? margin, 0)));
}

/** Each edge of the sheet keeps its margin, so that the pages of a back lie behind those of its front. */
function seenFrom(turned: Turning | undefined, margins: Edges): Edges {
  if (turned === 'sideways') return { ...margins, left: margins.right, right: margins.left };
  return turned === 'headlong' ? { ...margins, top: margins.bottom, bottom: margins.top } : margins;
}

const withMargins = ({ width, height }: Size, { top, right, bottom, left }: Edges): Size => ({
  width: left + width + right,
  height: bottom + height + top,
});

const ratioOf = (percent = 100) => Math.min(Math.max(percent, 10), 400) / 100;

const onItsSide = ({ width, height }: Size): Size => ({ width: height, height: width });

const fitOf = ({ width, height }: Size, room: Size) => Math.min(room.width / width, room.height / height);

function fitted(size: Size, room: Size): Size {
  const scale = fitOf(size, room);
  return { width: size.width * scale, height: size.height * scale };
}

const largestOf = (sizes: readonly Size[]): Size => ({
  width: sizes.reduce((most, { width }) => Math.max(most, width), 0),
  height: sizes.reduce((most, { height }) => Math.max(most, height), 0),
});

/** Upright or on its side: as the user says, as the grid is meant, or as the first page becomes larger. */
function chosenSheet(
  first: Size | undefined,
  grid: Grid,
  options: ImpositionOptions,
  cellOn: (sheet: Size) => Size,
): Size {
  const { orientation = 'auto', autoRotate } = options;
  const [upright, wide] = [orientedSheet(options, false), orientedSheet(options, true)];
  if (orientation !== 'auto') return orientation === 'landscape' ? wide : upright;
  if (grid.landscape !== undefined) return grid.landscape ? wide : upright;
  const page = first ?? upright;
  const fitOn = (sheet: Size) => {
    const fit = fitOf(page, cellOn(sheet));
    return autoRotate ? Math.max(fit, fitOf(onItsSide(page), cellOn(sheet))) : fit;
  };
  return fitOn(wide) > fitOn(upright) ? wide : upright;
}

/** In the middle between the margins. */
function placedBlock({ width, height }: Size, sheet: Size, margins: Edges): Rect {
  if (width > sheet.width + 0.5 || height > sheet.height + 0.5)
    throw new Error(
      t(
        'À leur taille réelle, les pages ne tiennent pas sur la feuille : moins de colonnes ou de rangées, une feuille plus grande, ou des pages ajustées à leur case.',
      ),
    );
  const left = between(margins.left, margins.right, sheet.width, width);
  const bottom = between(margins.bottom, margins.top, sheet.height, height);
  return [left, bottom, left + width, bottom + height];
}

/** But never off the sheet. */
function between(low: number, high: number, sheet: number, block: number) {
  if (block >= sheet) return (sheet - block) / 2;
  return Math.min(Math.max(low + (sheet - low - high - block) / 2, 0), sheet - block);
}
