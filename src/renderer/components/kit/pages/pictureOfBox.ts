import type { Box } from '../../../../core/viewer/pageLayout';
import { createCanvas } from '../../../pdf/drawing/canvas';

/** The part of a page's picture that is seen in a box of the window. */
export function pictureOfBox(holder: Element, { left, top, width, height }: Box, scale = 1) {
  const copy = createCanvas(Math.max(1, Math.round(width * scale)), Math.max(1, Math.round(height * scale)));
  const pen = copy.getContext('2d');
  if (!pen) return copy;
  pen.scale(copy.width / width, copy.height / height);
  for (const picture of holder.querySelectorAll('canvas')) {
    const shown = picture.getBoundingClientRect();
    if (picture.width && shown.width)
      pen.drawImage(picture, shown.left - left, shown.top - top, shown.width, shown.height);
  }
  return copy;
}
