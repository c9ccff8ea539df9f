import { unionOf } from '../../../core/geometry/geometry';
import { type Box, boxOfRect, rectOfBox } from '../../../core/viewer/pageLayout';
import { pictureOfBox } from '../kit/pages/pictureOfBox';

/** More would only cost time. */
const MOST_PIXELS = 4_000_000;

/**
 * What a page's picture shows in some boxes, with lines around them: one canvas over that picture, which the browser
 * moves without painting anything anew. The boxes are in pixels from the corner of `layer`.
 */
export function holdPicture(picture: HTMLElement | null, layer: HTMLElement, boxes: readonly Box[]): HTMLElement {
  const { left, top, width, height } = boxOfRect(boxes.map(rectOfBox).reduce(unionOf));
  const corner = layer.getBoundingClientRect();
  const scale = Math.min(devicePixelRatio, Math.sqrt(MOST_PIXELS / (width * height)));
  const held = pictureOfBox(
    picture ?? layer,
    { left: corner.left + left, top: corner.top + top, width, height },
    scale,
  );
  held.className = 'held-picture';
  Object.assign(held.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
  const pen = held.getContext('2d');
  if (pen) {
    const frames = new Path2D();
    for (const box of boxes) frames.rect(box.left - left, box.top - top, box.width, box.height);
    pen.globalCompositeOperation = 'destination-in';
    pen.fill(frames);
    pen.globalCompositeOperation = 'source-over';
    pen.strokeStyle = getComputedStyle(layer).color;
    pen.lineWidth = 3;
    pen.stroke(frames);
  }
  (picture ?? layer).append(held);
  return held;
}
