/** Left: the left half goes behind the right one. Top: the upper half goes behind the lower one. */
type Fold = 'left' | 'top';

/** How a sheet of a booklet is folded, by the pages on each of its sides. */
export const SIGNATURES: Readonly<Record<2 | 4 | 8, { columns: number; rows: number; folds: readonly Fold[] }>> = {
  2: { columns: 2, rows: 1, folds: ['left'] },
  4: { columns: 2, rows: 2, folds: ['top', 'left'] },
  8: { columns: 4, rows: 2, folds: ['left', 'top', 'left'] },
};

/** Whether the spine is at the left or the right edge of a cell. */
export type Spine = -1 | 1;

export const otherEdge = (spine: Spine): Spine => (spine === 1 ? -1 : 1);

export interface SignatureSlot {
  side: 'front' | 'back';
  row: number;
  /** On the back as it is seen once the sheet is turned over from left to right. */
  column: number;
  upsideDown: boolean;
  spine: Spine;
}

/** A cell of the sheet while it is being folded. */
interface Panel {
  row: number;
  column: number;
  /** The front of the sheet looks at the viewer. */
  front: boolean;
  upsideDown: boolean;
  /** Turned over by an odd number of folds to the left. */
  mirrored: boolean;
}

/** From the one that the viewer sees to the one at the back. */
type Stack = readonly Panel[];

/** Folds one sheet as a printer does: the first slot holds the first page of the booklet, and so on. */
export function signatureScheme(poses: keyof typeof SIGNATURES): SignatureSlot[] {
  const { columns, rows, folds } = SIGNATURES[poses];
  let stacks: Stack[][] = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (__, column) => [{ row, column, front: true, upsideDown: false, mirrored: false }]),
  );
  for (const fold of folds) stacks = fold === 'left' ? stacks.map(foldLeft) : foldTop(stacks);

  const folded = stacks[0]?.[0] ?? [];
  return folded.flatMap(({ row, column, front, upsideDown, mirrored }): SignatureSlot[] => {
    const spine = mirrored ? 1 : -1;
    const sides: SignatureSlot[] = [
      { side: 'front', row, column, upsideDown, spine },
      { side: 'back', row, column: columns - 1 - column, upsideDown, spine: otherEdge(spine) },
    ];
    return front ? sides : sides.reverse();
  });
}

function foldLeft(row: readonly Stack[]): Stack[] {
  const half = row.length / 2;
  const behind = row.slice(0, half).reverse();
  return row.slice(half).map((stack, x) => [...stack, ...turnedOver(behind[x], 'mirrored')]);
}

function foldTop(rows: readonly Stack[][]): Stack[][] {
  const half = rows.length / 2;
  const behind = rows.slice(0, half).reverse();
  return rows
    .slice(half)
    .map((row, y) => row.map((stack, x) => [...stack, ...turnedOver(behind[y]?.[x], 'upsideDown')]));
}

const turnedOver = (stack: Stack = [], change: 'mirrored' | 'upsideDown') =>
  stack.toReversed().map(panel => ({ ...panel, front: !panel.front, [change]: !panel[change] }));
