import { holdPreview } from '../editing/previews';
import { enginePage, viewportOf } from '../engine';
import { AnnotationMode } from '../engineLibrary';
import { nextTask } from '../nextTask';
import type { PageView } from '../pageView';
import { holdPage } from './holdPage';

interface ContentDrawing {
  dpi: number;
  /** A larger page gets a coarser picture. Browsers draw on no more than 100 million. */
  maxPixels: number;
  /** Added to the page's own one. */
  turn?: number;
  /** Not even by the page's own turn. */
  unturned?: boolean;
}

const MAX_SIDE = 16_000;

/** The engine would wait for a frame otherwise, and a hidden tab has none. */
const INTENT = 'print';

/** As they are shown: the engine takes the settings of the screen for the screen only. */
async function layersOf({ pdf, contentConfig }: PageView) {
  const layers = await pdf.getOptionalContentConfig({ intent: INTENT });
  for (const [id, { visible }] of (await contentConfig) ?? []) layers.setVisibility(id, visible, false);
  return layers;
}

/** What a page draws itself, without its annotations, on white. The window answers meanwhile. */
export async function drawContent(view: PageView, { dpi, maxPixels, turn = 0, unturned }: ContentDrawing) {
  const releases = [holdPage(view), holdPreview(view)];
  try {
    const page = await enginePage(view.pdf, view.pageIndex);
    const rotation = unturned ? 0 : (page.rotate + turn) % 360;
    const { width, height } = viewportOf(page, 1, rotation, { box: view.box });
    const largest = Math.min(Math.sqrt(maxPixels / (width * height)), MAX_SIDE / Math.max(width, height));
    const scale = Math.min(dpi / 72, largest);
    const viewport = viewportOf(page, scale, rotation, { box: view.box });
    const canvas = new OffscreenCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('the browser gives no canvas to draw on');

    const task = page.render({
      canvas: null,
      canvasContext: context as unknown as CanvasRenderingContext2D,
      viewport,
      intent: INTENT,
      annotationMode: AnnotationMode.DISABLE,
      optionalContentConfigPromise: layersOf(view),
    });
    task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
    await task.promise;
    return { canvas, context, viewport, dpi: scale * 72 };
  } finally {
    for (const release of releases) release();
  }
}
