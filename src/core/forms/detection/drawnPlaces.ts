import type { PixelBox } from '../../ocr/picture/pixelBox';
import type { PageShapes } from './detectOnPage';

/** In millimetres: what is drawn around a place, and dots on which one writes. */
const OUTLINE = 0.6;
const DOTS = 1.3;

/** The lines, dots and frames that a page shows to be filled in. A small box in a word is a letter. */
export function drawnPlaces({ shapes, dpi }: PageShapes): PixelBox[] {
  const pixels = (millimetres: number) => Math.round((millimetres / 25.4) * dpi);
  return shapes.flatMap(({ kind, isAlone, box: { x0, x1, y0, y1 } }) => {
    if ((kind === 'checkbox' || kind === 'radio') && !isAlone) return [];
    if (kind === 'line') return [{ x0: x0 - 1, x1: x1 + 1, y0, y1: y1 + pixels(DOTS) }];
    const outline = pixels(OUTLINE);
    return [{ x0: x0 - outline, x1: x1 + outline, y0: y0 - outline, y1: y1 + outline }];
  });
}
