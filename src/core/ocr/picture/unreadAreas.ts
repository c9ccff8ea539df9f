import { boundsUnder, invertMatrix, multiplyMatrices, type Rect } from '../../geometry/geometry';
import { FINENESS, findUnread } from './findUnread';
import { type PagePicture, skewOf, turned } from './pagePicture';
import { takeOutRules } from './ruledTables';

/** Signs that hang together less are a signature, a logo, or pieces of a drawing. */
const LEAST_LETTERS = 3;

/** Where a page shows what looks like text, and has none of these words. All in page space. */
export function unreadAreas(picture: PagePicture, words: readonly Rect[]): Rect[] {
  const upright = turned(picture, 0, skewOf(picture));
  const scale = Math.min(1, FINENESS / picture.dpi);
  const matrix = multiplyMatrices(upright.matrix, [scale, 0, 0, scale, 0, 0]);
  const size = { width: Math.ceil(upright.size.width * scale), height: Math.ceil(upright.size.height * scale) };
  const image = picture.draw(matrix, size);
  const dpi = picture.dpi * scale;
  takeOutRules(image, dpi);
  const toPage = multiplyMatrices(invertMatrix(matrix), picture.toPage);
  const toImage = invertMatrix(toPage);
  const boxes = words.map(word => {
    const [x0, y0, x1, y1] = boundsUnder(toImage, word);
    return { x0, y0, x1, y1 };
  });
  return findUnread(image, dpi, boxes).flatMap(({ box: { x0, y0, x1, y1 }, letters }) =>
    letters < LEAST_LETTERS ? [] : [boundsUnder(toPage, [x0, y0, x1, y1])],
  );
}
