// In which coordinates content and what it draws stand.
import { boundsUnder, IDENTITY, type Matrix, multiplyMatrices, type Rect } from '../geometry/geometry';
import { numbersAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { type ContentOp, isNumber } from './operands';

/** Of six finite numbers, and of nothing else. */
export const matrixOf = (values: readonly unknown[]) =>
  values.length === 6 && values.every(Number.isFinite) ? (values as Matrix) : undefined;

/** Some writers leave other operands before the six. */
export const matrixIn = ({ args }: Pick<ContentOp, 'args'>) => matrixOf(args.filter(isNumber).slice(-6));

/** After a `cm`. */
export const changedSpace = (cm: Pick<ContentOp, 'args'>, ctm: Matrix) =>
  multiplyMatrices(matrixIn(cm) ?? IDENTITY, ctm);

/** Of a form, a pattern or a group that is drawn in this one. */
export const innerSpace = (drawn: PDFDict | undefined, ctm: Matrix) =>
  multiplyMatrices(matrixOf(numbersAt(drawn, 'Matrix') ?? []) ?? IDENTITY, ctm);

/** Around what shows of a form, a pattern or a group with this space; nothing when it doesn't tell. */
export function drawnBox(drawn: PDFDict | undefined, ctm: Matrix): Rect | undefined {
  const corners = numbersAt(drawn, 'BBox');
  return corners?.length === 4 && corners.every(Number.isFinite)
    ? boundsUnder(ctm, corners as unknown as Rect)
    : undefined;
}

const UNIT: Rect = [0, 0, 1, 1];

/** Around an image that is drawn in this space: all are drawn in the unit square. */
export const unitBox = (ctm: Matrix): Rect => boundsUnder(ctm, UNIT);
