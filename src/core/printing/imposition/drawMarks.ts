import { coreLocale } from '../../i18n';
import { StandardFonts } from '../../pdf/pdflib';
import { standardTextWidth } from '../../pdfFonts/standardFonts';
import { toWinAnsi } from '../../pdfFonts/winAnsi';
import { type Edges, edgesBetween, edgesOf, grownBy } from '../edges';
import { drawColorBars } from '../marks/colorBars';
import { drawCropMarks, drawFoldMarks } from '../marks/cropMarks';
import { busyRuns, freeRun } from '../marks/freeRun';
import { type MarkLines, NO_LINES } from '../marks/markLines';
import { drawRegistrationMarks } from '../marks/registrationMarks';
import { type ImpositionOptions, wantsMarks } from '../printLayout';
import type { PlacedPage, Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import type { SheetFace } from './facesOf';
import { blankBefore, type Lines, startOf } from './lines';
import type { SheetPlan } from './planSheet';

interface SheetName {
  /** From 1. */
  number: number;
  count: number;
  /** When the others have one too. */
  side?: SheetFace['side'];
}

/** What a print shop needs in the margins. Each mark avoids those drawn before it. */
export function drawMarks(
  sheet: Sheet,
  placed: readonly PlacedPage[],
  plan: SheetPlan,
  options: ImpositionOptions,
  name: SheetName,
) {
  if (!wantsMarks(options)) return;
  const { cropMarks = 'none', innerMarks, registrationMarks, registrationStyle, colorBars, description } = options;
  const folds = options.kind === 'booklet' ? foldsOf(plan, options) : NO_LINES;
  let taken = cropMarks === 'none' ? NO_LINES : drawCropMarks(sheet, placed, cropMarks, folds, innerMarks);
  if (options.kind === 'booklet') {
    drawFoldMarks(sheet, plan.block, folds);
    taken = { xs: [...taken.xs, ...folds.xs], ys: [...taken.ys, ...folds.ys] };
  }
  const free = freeMargins(plan, placed);
  const zone = registrationMarks ? drawRegistrationMarks(sheet, free, taken, registrationStyle, plan.turned) : null;
  if (colorBars) drawColorBars(sheet, free.top, taken.xs, zone);
  if (description) {
    const text = describe(name, options.title);
    const width = standardTextWidth(StandardFonts.Helvetica, text, TEXT_SIZE);
    const x = freeRun(width + mm(1), busyRuns(taken.xs, zone), sheet.width);
    sheet.print({ text, x, y: Math.max(free.bottom / 2 - 7, 2), size: TEXT_SIZE, grey: 0.2 });
  }
}

const TEXT_SIZE = 6;

/** Every boundary between cells, except where a sheet that holds its booklet twice is cut. */
function foldsOf({ columns, rows, cell, block }: SheetPlan, { bookletPrint }: ImpositionOptions): MarkLines {
  const boundaries = (lines: Lines, size: number, isCut: boolean) =>
    Array.from({ length: lines.count - 1 }, (_, index) => index + 1)
      .filter(index => !(isCut && index === lines.count / 2))
      .map(index => startOf(lines, index, size) - blankBefore(lines, index) / 2);
  return {
    xs: boundaries(columns, cell.width, bookletPrint === 'turn').map(x => block[0] + x),
    ys: boundaries(rows, cell.height, bookletPrint === 'tumble').map(y => block[3] - y),
  };
}

/** What the bleed leaves of the margins. */
function freeMargins({ block, margins }: SheetPlan, placed: readonly PlacedPage[]): Edges {
  const bleeds = placed.map(({ rect, bleed }) => edgesBetween(block, grownBy(rect, bleed)));
  return edgesOf(edge =>
    bleeds.reduce((free, bleed) => Math.min(free, Math.max(margins[edge] - bleed[edge], 0)), margins[edge]),
  );
}

/** In French everywhere, as print shops here read it. */
function describe({ number, count, side }: SheetName, title?: string) {
  const date = new Date().toLocaleDateString(coreLocale());
  const parts = [title, `Feuille ${number}/${count}`, side && (side === 'front' ? 'recto' : 'verso'), date];
  return toWinAnsi(parts.filter(Boolean).join(' — '));
}
