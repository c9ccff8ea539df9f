import { placedLooks } from '../../content/annotationDrawings';
import { asStream, oneOrManyAt } from '../../pdf/objects';
import type { PDFPage } from '../../pdf/pdflib';
import { pageFrame } from '../pageFrame';
import { placePage } from '../placePage';
import type { ImpositionOptions } from '../printLayout';
import type { Face, Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { turningOf } from './backs';
import { drawMarks } from './drawMarks';
import { facesOf, type SheetFace } from './facesOf';
import { gridFor } from './grids';
import { planSheet } from './planSheet';

/** The sheets that hold these pages as the layout asks. Throws when its margins leave them no room. */
export function imposePdf(pages: readonly PDFPage[], options: ImpositionOptions): Face[] {
  const printed = pages.map(page => pageFrame(page, options.bleed));
  const grid = gridFor(options);
  const plans = {
    front: planSheet(printed, grid, options),
    back: planSheet(printed, grid, options, turningOf(options)),
  };
  const faces = facesOf(options, pages.length, grid.columns, grid.rows);
  const sheets = faces.reduce((most, { sheet }) => Math.max(most, sheet + 1), 0);
  const hasBacks = faces.some(({ side }) => side === 'back');

  const draw = (sheet: Sheet, face: SheetFace) => {
    const plan = plans[face.side];
    const placed = face.cells.flatMap((cell, index) => {
      const page = cell && printed[cell.page];
      const slot = plan.slots[index];
      if (!page || !slot || isBlank(page.page)) return [];
      return placePage(sheet, page, plan.rotationOf(page, cell.upsideDown), slot.rect, {
        room: slot.room,
        ratio: plan.ratio,
        actual: plan.actual,
        shift: creepOf(options, face, cell.spine),
        borders: options.borders,
      });
    });
    const side = hasBacks ? face.side : undefined;
    drawMarks(sheet, placed, plan, options, { number: face.sheet + 1, count: sheets, side });
  };
  return faces.map(face => ({
    width: plans.front.width,
    height: plans.front.height,
    rotation: options.flipBack && face.side === 'back' ? 180 : undefined,
    pages: face.cells.flatMap(cell => (cell && pages[cell.page]) ?? []),
    draw: sheet => draw(sheet, face),
  }));
}

/** A page may consist of nothing but answers or comments. */
const isBlank = (page: PDFPage) => !oneOrManyAt(page.node, 'Contents').some(asStream) && placedLooks(page).length === 0;

/** The inner sheets of a booklet stand out when it is folded, so their pages lie nearer to the spine. */
function creepOf({ creep = 0 }: ImpositionOptions, { nesting }: SheetFace, spine = 0): number {
  return nesting && nesting.count > 1 ? (spine * mm(creep) * nesting.index) / (nesting.count - 1) : 0;
}
