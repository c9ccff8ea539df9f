// Draws pages without their texts, for Word files at the exact layout: what a worker does with an engine of its own.
import type { LiftedImages } from '../../../../core/exports/wordForm/liftImages';
import type { PlacedImage, WordFormPage } from '../../../../core/exports/wordForm/wordFormPage';
import type { Rect } from '../../../../core/geometry/geometry';
import { type EngineDocument, enginePage, startPdf, viewportOf } from '../../opening/engine';
import { bytesOf } from '../../opening/engineInWorker';
import { encodeCanvas, penOf } from '../../pictures/canvas';

/** A plan that would have more gets a coarser picture. */
const MOST_PIXELS = 60_000_000;
const MAX_SIDE = 16_000;
/** For an image that can be moved: its resolution, and the pixels of its longer side. */
const [IMAGE_DPI, LONGEST_IMAGE] = [200, 3000];
const WHITE = 0xffffffff;

export interface PageToDraw {
  index: number;
  lifted: LiftedImages | undefined;
}

let pdf: EngineDocument;
const [ground, cutOut] = [new OffscreenCanvas(1, 1), new OffscreenCanvas(1, 1)];

export const wordFormDrawer = {
  async open(file: Blob) {
    ({ pdf } = await startPdf(bytesOf(file), undefined, { withoutFilters: true }));
  },

  async draw({ index, lifted }: PageToDraw, dpi: number): Promise<Pick<WordFormPage, 'background' | 'images'>> {
    const scale = await paint(ground, index, dpi);
    // What else is drawn there would lie behind the image, or be seen through it.
    if (lifted && !lifted.images.every(({ rect }) => isWhite(rect, scale))) {
      await paint(ground, lifted.whole, dpi);
      return { background: await encodeCanvas(ground), images: [] };
    }
    const images: PlacedImage[] = [];
    for (const { page, rect, name, isPhotograph } of lifted?.images ?? []) {
      await paint(cutOut, page, IMAGE_DPI, { mostPerSide: LONGEST_IMAGE, isClear: !isPhotograph });
      images.push({ rect, name, data: await encodeCanvas(cutOut, isPhotograph ? 'image/jpeg' : 'image/png') });
    }
    return { background: isWhite() ? undefined : await encodeCanvas(ground), images };
  },
};

/** Gives how many pixels there are for a point. */
async function paint(
  canvas: OffscreenCanvas,
  index: number,
  dpi: number,
  { mostPerSide = MAX_SIDE, isClear = false } = {},
) {
  const page = await enginePage(pdf, index);
  const { width, height } = viewportOf(page, page.userUnit, page.rotate);
  const finest = Math.min(Math.sqrt(MOST_PIXELS / (width * height)), mostPerSide / Math.max(width, height));
  const scale = Math.min(dpi / 72, finest);
  const viewport = viewportOf(page, scale * page.userUnit, page.rotate);
  Object.assign(canvas, {
    width: Math.max(Math.ceil(viewport.width - 0.001), 1),
    height: Math.max(Math.ceil(viewport.height - 0.001), 1),
  });
  const canvasContext = penOf(canvas) as unknown as CanvasRenderingContext2D;
  const background = isClear ? 'rgba(0, 0, 0, 0)' : 'white';
  await page.render({ canvas: null, canvasContext, viewport, intent: 'print', background }).promise;
  penOf(canvas).resetTransform();
  page.cleanup();
  return scale;
}

/** Whether nothing is drawn on the page, or on a part of it. */
function isWhite(rect?: Rect, scale = 1) {
  const [left, bottom, right, top] = rect ?? [0, 0, ground.width, ground.height];
  const [width, height] = [Math.max((right - left) * scale, 1), Math.max((top - bottom) * scale, 1)];
  const y = rect ? ground.height - top * scale : 0;
  const { data } = penOf(ground).getImageData(left * scale, y, width, height);
  return new Uint32Array(data.buffer).every(pixel => pixel === WHITE);
}
