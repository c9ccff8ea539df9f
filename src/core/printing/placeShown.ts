import { invertMatrix, type Matrix, multiplyMatrices, type Point, type Size } from '../document/geometry';
import { localFrame, visualSize } from '../document/viewGeometry';
import type { PrintedPage } from './sheet';

/** As the page is shown: turned. */
export const shownSize = ({ box, rotation }: PrintedPage): Size => visualSize(box, rotation);

/** From page space to where the page is shown upright, its lower left corner at this point. */
export const placeShown = ({ box, rotation }: PrintedPage, [x, y]: Point, scale = 1): Matrix =>
  multiplyMatrices(invertMatrix(localFrame(box, rotation).matrix), [scale, 0, 0, scale, x, y]);
