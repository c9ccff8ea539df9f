import { multiplyMatrices, type Rect } from '../../../../core/geometry/geometry';
import { localFrame } from '../../../../core/geometry/viewGeometry';
import type { PageFrame } from './pageFrame';

/** The box of an element whose content reads upright in its frame, also where the page is turned on the screen since. */
export function uprightBox(
  { scale, toLayer }: Pick<PageFrame, 'scale' | 'toLayer'>,
  { rect, rotation }: { rect: Rect; rotation: number },
) {
  const { matrix, width, height } = localFrame(rect, rotation);
  const [a, b, c, d, x, y] = multiplyMatrices(multiplyMatrices([1, 0, 0, -1, 0, height], matrix), toLayer);
  const transform = `matrix(${[a / scale, b / scale, c / scale, d / scale, x, y]})`;
  return { width: width * scale, height: height * scale, transform };
}
