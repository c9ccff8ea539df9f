import { invertMatrix, type Matrix, multiplyMatrices, type Rect, type Size } from '../../document/geometry';
import { localFrame } from '../../document/viewGeometry';
import { pageRotation, userUnit, visibleBox } from '../../pages/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import type { TextFragment } from '../../text/pageText';

/** A page as it is read: turned until its text runs to the right, whatever its file says of how it is shown. */
export interface UprightPage extends Size {
  /** The turn of the page at which most of its text is upright. */
  turn: Turn;
  /** From page space to points from the lower left corner. */
  matrix: Matrix;
  /** What is seen of it, in page space. */
  view: Rect;
  /** How many points one unit of the page is. */
  unit: number;
}

export type Turn = 0 | 90 | 180 | 270;

export function uprightPage(page: PDFPage, runs: readonly TextFragment[]): UprightPage {
  const [view, unit] = [visibleBox(page), userUnit(page)];
  const turn = turnOf(runs) ?? (pageRotation(page) as Turn);
  const { matrix, width, height } = localFrame(view, turn);
  const toPoints: Matrix = [unit, 0, 0, unit, 0, 0];
  return {
    turn,
    matrix: multiplyMatrices(invertMatrix(matrix), toPoints),
    width: width * unit,
    height: height * unit,
    view,
    unit,
  };
}

/** By the direction of most glyphs; undefined without any. */
function turnOf(runs: readonly TextFragment[]): Turn | undefined {
  const counts = new Map<Turn, number>();
  for (const { glyphs, style } of runs) {
    const [x, y] = style.u;
    const turn = Math.abs(x) >= Math.abs(y) ? (x >= 0 ? 0 : 180) : y > 0 ? 90 : 270;
    counts.set(turn, (counts.get(turn) ?? 0) + glyphs.length);
  }
  let most: Turn | undefined;
  for (const [turn, count] of counts) if (most === undefined || count > (counts.get(most) ?? 0)) most = turn;
  return most;
}
