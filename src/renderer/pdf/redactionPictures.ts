import { type Matrix, type Rect, transformRect } from '../../core/document/geometry';
import type { PageRef } from '../../core/document/pageRef';
import { t } from '../i18n';
import { holdPage } from './drawing/holdPage';
import { holdPreview } from './editing/previews';
import { enginePage, viewportOf } from './engine';
import { AnnotationMode } from './engineLibrary';
import { nextTask } from './nextTask';
import { type PageView, pageViewFor } from './pageView';
import type { DocumentSource } from './source';

/** Pixels per point. */
const SCALE = 200 / 72;
/** A plan gets a coarser picture: browsers draw on no larger one. */
const MAX_PIXELS = 100_000_000;
const MAX_SIDE = 16_000;

/** The engine would wait for a frame otherwise, and a hidden tab has none. */
const INTENT = 'print';

/** As they are shown: the engine takes the settings of the screen for the screen only. */
async function layersOf({ pdf, contentConfig }: PageView) {
  const layers = await pdf.getOptionalContentConfig({ intent: INTENT });
  for (const [id, { visible }] of (await contentConfig) ?? []) layers.setVisibility(id, visible, false);
  return layers;
}

/**
 * What a page draws itself as the document shows it now, on white and not turned, with the zones black. Whoever asks
 * makes a file of it, which would take too long here.
 */
export async function drawWithoutZones(source: DocumentSource, page: PageRef, zones: readonly Rect[]) {
  const view = await pageViewFor(page, source);
  const releases = [holdPage(view), holdPreview(view)];
  try {
    const drawn = await enginePage(view.pdf, view.pageIndex);
    const { width, height } = viewportOf(drawn, 1, 0, { box: view.box });
    const largest = Math.min(Math.sqrt(MAX_PIXELS / (width * height)), MAX_SIDE / Math.max(width, height));
    const viewport = viewportOf(drawn, Math.min(SCALE, largest), 0, { box: view.box });
    const canvas = new OffscreenCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('the browser gives no canvas to draw on');

    const task = drawn.render({
      canvas: null,
      canvasContext: context as unknown as CanvasRenderingContext2D,
      viewport,
      intent: INTENT,
      annotationMode: AnnotationMode.DISABLE,
      optionalContentConfigPromise: layersOf(view),
    });
    task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
    await task.promise;

    context.resetTransform();
    context.fillStyle = 'black';
    for (const zone of zones) {
      const [x1, y1, x2, y2] = transformRect(viewport.transform as unknown as Matrix, zone);
      const [left, top] = [Math.floor(x1), Math.floor(y1)];
      context.fillRect(left, top, Math.ceil(x2) - left, Math.ceil(y2) - top);
    }
    return canvas.transferToImageBitmap();
  } catch (cause) {
    throw new Error(t('Image de page impossible à créer'), { cause });
  } finally {
    for (const release of releases) release();
  }
}
