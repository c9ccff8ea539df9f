import { type DrawnMarks, LEAST_RULE } from '../../../../core/exports/pages/drawnMarks';
import type { RuleLine } from '../../../../core/exports/pages/exportPage';
import { levelled, type UprightPage } from '../../../../core/exports/pages/uprightPage';
import {
  applyMatrix,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  type Point,
  type Rect,
} from '../../../../core/geometry/geometry';
import { skewOf, turned } from '../../../../core/ocr/picture/pagePicture';
import type { PixelBox } from '../../../../core/ocr/picture/pixelBox';
import { findRules } from '../../../../core/ocr/picture/ruledTables';
import { drawContent } from '../../drawing/drawContent';
import { pictureOn } from '../../ocr/drawnPicture';
import { type EngineDocument, enginePage } from '../../opening/engine';

/** Hairlines would fade in a coarser picture. */
const FINENESS = { dpi: 200, maxPixels: 12_000_000 };

/** As `DrawnMarks` has them, and as level as the recognised text of the page. */
export interface ScannedRules extends Pick<DrawnMarks, 'rules' | 'lines'> {
  /** The ruled ones, whose sides the lines are. */
  tables: Rect[];
}

/** The lines that are seen in the picture of a page. */
export async function scannedRules(pdf: EngineDocument, pageIndex: number, page: UprightPage): Promise<ScannedRules> {
  const canvas = new OffscreenCanvas(1, 1);
  try {
    const { rotate } = await enginePage(pdf, pageIndex);
    const place = { pageIndex, box: undefined, turn: (page.turn - rotate + 360) % 360 };
    const { viewport, dpi } = await drawContent(pdf, { canvas, layers: new Map(), ...place, ...FINENESS });
    const { width, height } = canvas;
    const toPage = invertMatrix(viewport.transform as unknown as Matrix);
    const picture = pictureOn(canvas, { width, height, dpi, toPage });
    const { matrix, size } = turned(picture, 0, skewOf(picture));
    const fromStraight = multiplyMatrices(invertMatrix(matrix), toPage);
    const placeOf = (pixel: Point) => levelled(applyMatrix(fromStraight, pixel), page);
    function rectOf({ x0, y0, x1, y1 }: PixelBox): Rect {
      const [x, y] = [(x0 + x1) / 2, (y0 + y1) / 2];
      return [placeOf([x0, y])[0], placeOf([x, y1])[1], placeOf([x1, y])[0], placeOf([x, y0])[1]];
    }
    const { tables, across } = findRules(picture.draw(matrix, size), dpi);
    return {
      rules: joinPieces(across.map(rectOf)).filter(({ x1, x2 }) => x2 - x1 >= LEAST_RULE * page.width),
      lines: tables.flatMap(({ cells }) => cells.flatMap(cell => sidesOf(rectOf(cell)))),
      tables: tables.map(({ box }) => rectOf(box)),
    };
  } finally {
    canvas.width = 0;
  }
}

/** In points. */
const SAME_LINE = 1.5;
/** Of a faint line, some pieces are lost: so much has to be left. */
const LEFT = 0.5;

function joinPieces(pieces: readonly Rect[]): RuleLine[] {
  const lines: { y: number; pieces: Rect[] }[] = [];
  for (const piece of pieces.toSorted((a, b) => a[1] - b[1])) {
    const y = (piece[1] + piece[3]) / 2;
    const last = lines.at(-1);
    if (last && y - last.y < SAME_LINE) last.pieces.push(piece);
    else lines.push({ y, pieces: [piece] });
  }
  return lines.flatMap(({ y, pieces }) => {
    const [x1, x2] = [Math.min(...pieces.map(([x]) => x)), Math.max(...pieces.map(([, , x]) => x))];
    const left = pieces.reduce((sum, [x1, , x2]) => sum + x2 - x1, 0);
    return left >= LEFT * (x2 - x1) ? [{ x1, x2, y, color: '000000' }] : [];
  });
}

const sidesOf = ([x1, y1, x2, y2]: Rect): Rect[] => [
  [x1, y1, x2, y1],
  [x1, y2, x2, y2],
  [x1, y1, x1, y2],
  [x2, y1, x2, y2],
];
