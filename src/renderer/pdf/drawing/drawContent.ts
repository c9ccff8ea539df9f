import type { Rect } from '../../../core/geometry/geometry';
import { type EngineDocument, enginePage, viewportOf } from '../opening/engine';
import { AnnotationMode } from '../opening/engineLibrary';
import { nextTask } from '../workers/nextTask';

/** By their ids. */
export type VisibleLayers = ReadonlyMap<string, boolean>;

interface ContentDrawing {
  canvas: OffscreenCanvas;
  pageIndex: number;
  /** What is seen of the page, where that is not what its file shows. */
  box: Rect | undefined;
  layers: VisibleLayers;
  /** What is added to the page's own turn. Without it, the page is drawn as it is stored. */
  turn?: number;
  dpi: number;
  /** A larger page gets a coarser picture. */
  maxPixels: number;
}

/** Browsers draw on no larger canvas. */
const MAX_SIDE = 16_000;

/** The engine would wait for a frame otherwise, and neither a hidden tab nor a worker has one. */
const INTENT = 'print';

/** What a page draws itself, without its annotations, on white. The page's thread answers meanwhile. */
export async function drawContent(pdf: EngineDocument, drawing: ContentDrawing) {
  const { canvas, pageIndex, box, layers, turn, dpi, maxPixels } = drawing;
  const page = await enginePage(pdf, pageIndex);
  const rotation = turn === undefined ? 0 : (page.rotate + turn) % 360;
  const { width, height } = viewportOf(page, 1, rotation, { box });
  const largest = Math.min(Math.sqrt(maxPixels / (width * height)), MAX_SIDE / Math.max(width, height));
  const scale = Math.min(dpi / 72, largest);
  const viewport = viewportOf(page, scale, rotation, { box });
  Object.assign(canvas, { width: Math.ceil(viewport.width), height: Math.ceil(viewport.height) });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('the browser gives no canvas to draw on');

  const task = page.render({
    canvas: null,
    canvasContext: context as unknown as CanvasRenderingContext2D,
    viewport,
    intent: INTENT,
    annotationMode: AnnotationMode.DISABLE,
    optionalContentConfigPromise: shownLayers(pdf, layers),
  });
  task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
  await task.promise;
  context.resetTransform();
  return { context, viewport, dpi: scale * 72 };
}

/** The engine takes the settings of the screen for the screen only. */
async function shownLayers(pdf: EngineDocument, layers: VisibleLayers) {
  const config = await pdf.getOptionalContentConfig({ intent: INTENT });
  for (const [id, isVisible] of layers) config.setVisibility(id, isVisible, false);
  return config;
}
