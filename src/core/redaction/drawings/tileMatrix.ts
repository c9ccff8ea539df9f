import { innerSpace } from '../../content/spaces';
import { boundsUnder, invertMatrix, type Matrix, multiplyMatrices, type Rect } from '../../geometry/geometry';
import { numberAt, numbersAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';

/** Of a tile's size. */
const ROUNDING = 0.001;

/** Where the tile of a pattern stands that fills the box. Nothing when it takes several. */
export function tileMatrix({ dict }: PDFStream, base: Matrix, box: Rect): Matrix | undefined {
  const matrix = innerSpace(dict, base);
  const area = boundsUnder(invertMatrix(matrix), box);
  const corners = numbersAt(dict, 'BBox') ?? [];
  const [x = 0, y = 0] = ['XStep', 'YStep'].map((key, axis) => {
    const step = Math.abs(numberAt(dict, key) ?? 0);
    const [start = 0, end = 0] = [corners[axis], corners[axis + 2]];
    const tile = Math.floor(((area[axis] as number) - start) / step + ROUNDING);
    const isOne = ((area[axis + 2] as number) - start) / step <= tile + 1 + ROUNDING;
    return isOne && end - start <= step * (1 + ROUNDING) ? tile * step : Number.NaN;
  });
  return Number.isFinite(x + y) ? multiplyMatrices([1, 0, 0, 1, x, y], matrix) : undefined;
}
