import { boundsUnder, inflate, type Rect, unionOf } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import type { AddedObject } from './addedObject';
import { placeText } from './placeText';

/** Around all that is drawn of an object, in page space: a line may leave its frame, and so may text in another font. */
export function drawnBox(object: AddedObject): Rect {
  if (object.kind === 'image') return object.rect;
  if (object.kind === 'shape') return inflate(object.rect, 6 + 4 * object.width);
  const { matrix, height } = localFrame(object.rect, object.rotation);
  const boxes = placeText(object).runs.map(({ x, y, width, size }): Rect => {
    const baseline = height - y;
    return boundsUnder(matrix, [x, baseline - 0.3 * size, x + width, baseline + size]);
  });
  return boxes.reduce(unionOf, object.rect);
}
