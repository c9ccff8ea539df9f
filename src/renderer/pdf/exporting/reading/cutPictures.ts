/*
 * Renders a page once onto one canvas and copies each asked-for rectangle out of it into an
 * encoded image file. The frames are in the upright page's units with y growing upwards, so the
 * scale that was really drawn and the page height turn them into pixels.
 */
import type { DocxImage } from '../../../../core/exports/pages/exportPage';
import type { UprightPage } from '../../../../core/exports/pages/uprightPage';
import type { Rect } from '../../../../core/geometry/geometry';
import { type ColorMode, convertColors } from '../../../../core/images/pixelColors';
import { drawContent } from '../../drawing/drawContent';
import { type EngineDocument, enginePage } from '../../opening/engine';
import { encodeCanvas, penOf } from '../../pictures/canvas';

/** A large plan is drawn coarser. */
const MOST_PIXELS = 100_000_000;
const DPI = 150;

/** Parts of a page, as they are seen. One that can't be cut out is left out. */
export async function cutPictures(
  pdf: EngineDocument,
  pageIndex: number,
  { turn, unit, height }: UprightPage,
  frames: readonly Rect[],
  colors: ColorMode = 'color',
  type: 'image/png' | 'image/jpeg' = 'image/png',
): Promise<DocxImage[]> {
  const canvas = new OffscreenCanvas(1, 1);
  try {
    const { rotate } = await enginePage(pdf, pageIndex);
    const drawn = await drawContent(pdf, {
      canvas,
      pageIndex,
      box: undefined,
      layers: new Map(),
      turn: (turn - rotate + 360) % 360,
      dpi: DPI * unit,
      maxPixels: MOST_PIXELS,
    });
    // The drawn dpi counts, as the pixel limit may have lowered it. At the full 150 dpi this is
    // 150 / 72, so a frame 72 wide becomes 150 pixels.
    const scale = drawn.dpi / 72 / unit;
    const images: DocxImage[] = [];
    for (const rect of frames) {
      // A failure costs only its own frame, so the result can be shorter than the frames; each
      // image carries its rect to tell which it is.
      const file = await cut(drawn.context, rect, scale, height, colors, type).catch(() => null);
      if (file) images.push({ rect, file });
    }
    return images;
  } finally {
    canvas.width = 0;
  }
}

async function cut(
  { canvas }: OffscreenCanvasRenderingContext2D,
  [x1, y1, x2, y2]: Rect,
  scale: number,
  pageHeight: number,
  colors: ColorMode,
  type: 'image/png' | 'image/jpeg',
) {
  const [width, height] = [x2 - x1, y2 - y1].map(side => Math.max(Math.round(side * scale), 1)) as [number, number];
  const picture = new OffscreenCanvas(width, height);
  const pen = penOf(picture);
  // Canvas rows run downwards: with a page height of 800 and y2 of 700, the page is shifted up by
  // 100 units.
  pen.drawImage(canvas, -x1 * scale, (y2 - pageHeight) * scale);
  if (colors !== 'color') {
    const pixels = pen.getImageData(0, 0, width, height);
    convertColors(pixels.data, colors);
    pen.putImageData(pixels, 0, 0);
  }
  return encodeCanvas(picture, type);
}
