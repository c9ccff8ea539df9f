import { boundsUnder, invertMatrix, multiplyMatrices, type Rect } from '../../geometry/geometry';
import { findUnread } from './findUnread';
import { type PagePicture, skewOf, turned } from './pagePicture';
import { takeOutRules } from './ruledTables';

/** Signs that hang together less are a signature, a logo, or pieces of a drawing. */
const LEAST_LETTERS = 3;

/** Where a page shows what looks like text, and has none of these words. All in page space. */
export function unreadAreas(picture: PagePicture, words: readonly Rect[]): Rect[] {
  const { matrix, size } = turned(picture, 0, skewOf(picture));
  const image = picture.draw(matrix, size);
  takeOutRules(image, picture.dpi);
  const toPage = multiplyMatrices(invertMatrix(matrix), picture.toPage);
  const toImage = invertMatrix(toPage);
  const boxes = words.map(word => {
    const [x0, y0, x1, y1] = boundsUnder(toImage, word);
    return { x0, y0, x1, y1 };
  });
  return findUnread(image, picture.dpi, boxes).flatMap(({ box: { x0, y0, x1, y1 }, letters }) =>
    letters < LEAST_LETTERS ? [] : [boundsUnder(toPage, [x0, y0, x1, y1])],
  );
}
