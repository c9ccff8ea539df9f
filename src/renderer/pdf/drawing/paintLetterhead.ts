import { type LaidOverlay, placeOverlay } from '../../../core/decorations/placeOverlay';
import type { Matrix, Rect } from '../../../core/geometry/geometry';
import { overlayImage } from '../pictures/overlayPreview';

interface Place {
  view: Rect;
  rotation: number;
}

/** Leaves the state of the context as it was. `toPixels` leads there from page space. */
export async function paintLetterhead(
  context: CanvasRenderingContext2D,
  { overlay, index }: LaidOverlay,
  { view, rotation }: Place,
  toPixels: Matrix,
) {
  const scale = Math.hypot(toPixels[0], toPixels[1]) * ((overlay.layer?.scale ?? 100) / 100);
  // A letterhead that can't be drawn is not seen: the save will say why.
  const image = await overlayImage(overlay, index, scale).catch(() => undefined);
  if (!image) return;
  const { picture, width, height } = image;
  context.save();
  context.transform(...toPixels);
  context.transform(...placeOverlay(overlay, image, view, rotation));
  context.scale(1, -1);
  context.globalAlpha = overlay.layer?.opacity ?? 1;
  // Thumbnails are much smaller.
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, -height, width, height);
  context.restore();
}
