import { pointFromViewFraction, rectFromVisualBox } from '../geometry/viewGeometry';
import type { AddedText } from './addedObject';
import { textBlockSize } from './textLayout';

/** In the frame that just holds it. Its upper left corner stays. Its faces must be loaded: see `loadFaces`. */
export function fitText(object: AddedText): AddedText {
  const { width, height } = textBlockSize(object.text, object.style, object.spans);
  return {
    ...object,
    rect: rectFromVisualBox(pointFromViewFraction(0, 0, object.rect, object.rotation), width, height, object.rotation),
  };
}
