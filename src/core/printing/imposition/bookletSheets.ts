import type { ImpositionOptions } from '../printLayout';
import { type Cells, type FaceCell, rowsOf, type SheetSides } from './cells';
import { otherEdge, SIGNATURES, signatureScheme } from './signatures';

/** The sheets of a booklet, from the outer one of each signature. */
export function bookletSheets(options: ImpositionOptions, pageCount: number): SheetSides[] {
  const { poses = 2, binding = poses === 2 ? 'saddle' : 'perfect', bookletPrint } = options;
  const { sheetsPerSignature = poses === 2 ? 4 : 1 } = options;
  const { columns } = SIGNATURES[poses];
  const scheme = signatureScheme(poses);
  const perSheet = scheme.length;
  const perSignature =
    binding === 'saddle' ? Math.max(pageCount, 1) : Math.max(Math.round(sheetsPerSignature) || 1, 1) * perSheet;

  const sheets: SheetSides[] = [];
  for (let first = 0; first < Math.max(pageCount, 1); first += perSignature) {
    const count = Math.ceil(Math.min(perSignature, Math.max(pageCount - first, 1)) / perSheet);
    for (let index = 0; index < count; index++) {
      const front = Array<FaceCell | null>(poses).fill(null);
      const back = Array<FaceCell | null>(poses).fill(null);
      for (const [slot, { side, row, column, upsideDown, spine }] of scheme.entries()) {
        // The first half of the pages goes inwards from sheet to sheet, the other half comes out again.
        const page = first + slot + (slot < poses ? index * poses : (2 * count - index - 2) * poses);
        const cells = side === 'front' ? front : back;
        if (page < pageCount) cells[row * columns + column] = { page, upsideDown, spine };
      }
      sheets.push({ ...printedAs(bookletPrint, front, back, columns), nesting: { index, count } });
    }
  }
  return sheets;
}

function printedAs(mode: ImpositionOptions['bookletPrint'], front: Cells, back: Cells, columns: number): SheetSides {
  if (!mode) return { front, back };
  if (mode === 'duplexTumble') return { front, back: halfTurned(back) };
  // The same face on both sides of a sheet that is then cut in two.
  const backRows = rowsOf(back, columns);
  const shared =
    mode === 'tumble'
      ? [...front, ...halfTurned(back)]
      : rowsOf(front, columns).flatMap((row, index) => [...row, ...(backRows[index] ?? [])]);
  return { front: shared, back: shared };
}

const halfTurned = (cells: Cells): Cells =>
  cells.toReversed().map(cell => {
    return cell && { ...cell, upsideDown: !cell.upsideDown, spine: cell.spine && otherEdge(cell.spine) };
  });
