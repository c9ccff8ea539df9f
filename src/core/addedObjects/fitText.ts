import type { Size } from '../geometry/geometry';
import { pointFromViewFraction, rectFromVisualBox, visualSize } from '../geometry/viewGeometry';
import type { AddedText } from './addedObject';
import { textBlockSize } from './textLayout';
import { isInCell, isTextOfPage } from './textOfPage';

/** In the frame that just holds it. Its upper left corner stays. Its faces must be loaded: see `loadFaces`. */
export function fitText(object: AddedText): AddedText {
  const { text, style, spans, rect, rotation } = object;
  const needed = textBlockSize(text, style, spans);
  if (!isTextOfPage(object.id)) {
    const corner = pointFromViewFraction(0, 0, rect, rotation);
    return { ...object, rect: rectFromVisualBox(corner, needed.width, needed.height, rotation) };
  }
  // The frame of a cell is the cell, by whose sides an amount stands under the others.
  const present = visualSize(rect, rotation);
  const [width, height] = [Math.max(present.width, needed.width), Math.max(present.height, needed.height)];
  if (width === present.width && height === present.height) return object;
  const toTheLeft = style.align === 'right' ? 1 : style.align === 'center' ? 0.5 : 0;
  const left = present.width ? (toTheLeft * (present.width - width)) / present.width : 0;
  const corner = pointFromViewFraction(left, 0, rect, rotation);
  return { ...object, rect: rectFromVisualBox(corner, width, height, rotation) };
}

/** In points: letters that reach so little out of their cell touch none of the next one. */
const BESIDE_CELL = 2;

/** Whether a text that takes the place of another would leave its cell, and cover its neighbours. Both faces must be loaded. */
export function outgrowsCell(before: AddedText, after: AddedText): boolean {
  if (!isInCell(before.id)) return false;
  const [was, is] = [fitText(before), after].map(({ rect, rotation }) => visualSize(rect, rotation)) as [Size, Size];
  return is.width > was.width + BESIDE_CELL || is.height > was.height + BESIDE_CELL;
}
