import { heaviest } from '../../../shared/heaviest';
import {
  applyMatrix,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  type Point,
  type Rect,
  type Size,
} from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { pageRotation, userUnit, visibleBox } from '../../pdf/pageBoxes';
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
  /** How much its recognised text rises on its way, where the scan lies askew. */
  slope?: number;
  /** Of most of its recognised text. */
  readSize?: number;
}

/** Where a place in page space would be, in points, if the scan lay straight. */
export function levelled(place: Point, { matrix, width, height, slope = 0 }: UprightPage): Point {
  const [x, y] = applyMatrix(matrix, place);
  return [x + (y - height / 2) * slope, y - (x - width / 2) * slope];
}

export type Turn = 0 | 90 | 180 | 270;

/** Some text, by its direction of writing. */
interface Writing {
  direction: Point;
  glyphs: number;
}

export const writingOf = (runs: readonly TextFragment[]): Writing[] =>
  runs.map(({ style, glyphs }) => ({ direction: style.u, glyphs: glyphs.length }));

export const uprightPage = (page: PDFPage, writing: readonly Writing[]) =>
  pageTurned(page, turnOf(writing) ?? (pageRotation(page) as Turn));

function pageTurned(page: PDFPage, turn: Turn): UprightPage {
  const [view, unit] = [visibleBox(page), userUnit(page)];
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

/** The page as it reads upright for text of the other directions, if it has any. */
export function otherTurns(page: PDFPage, { turn }: UprightPage, writing: readonly Writing[]): UprightPage[] {
  const turns = new Set(writing.map(({ direction }) => turnFor(direction)));
  turns.delete(turn);
  return Array.from(turns, other => pageTurned(page, other));
}

/** By the direction of most glyphs; undefined without any. */
const turnOf = (writing: readonly Writing[]) =>
  heaviest(writing.map(({ direction, glyphs }) => [turnFor(direction), glyphs]));

function turnFor([x, y]: Point): Turn {
  if (Math.abs(x) >= Math.abs(y)) return x >= 0 ? 0 : 180;
  return y > 0 ? 90 : 270;
}
