import { displaySize } from '../../../core/geometry/pageSize';
import { t } from '../../i18n';
import { blobOf, createCanvas, releaseCanvas } from '../drawing/canvas';
import { PLAIN_LOOK } from '../drawing/look';
import { enginePage, sizeOfPage, startPdf } from '../opening/engine';
import { unlessAborted } from '../workers/unlessAborted';

export interface RenderedPage {
  image: Blob;
  pageCount: number;
}

/** A page may be a thousand times as high as wide. */
const MOST_PIXELS = 4_000_000;

/**
 * Pages count from 1; of a number beyond the last, that one comes. `width` is in pixels. Without `shared`, it has a worker
 * of its own: a file that hangs holds up no other, and ends with it.
 */
export async function renderPdfPage(
  bytes: Uint8Array,
  pageNumber: number,
  width: number,
  signal: AbortSignal,
  shared = false,
): Promise<RenderedPage> {
  const { pdf, destroy } = await startPdf(bytes, undefined, { maxImagePixels: MOST_PIXELS, signal, shared });
  const canvas = createCanvas(0, 0);
  async function draw(): Promise<RenderedPage> {
    const { numPages: pageCount } = pdf;
    const pageIndex = Math.min(Math.max(pageNumber, 1), pageCount) - 1;
    const size = sizeOfPage(await enginePage(pdf, pageIndex));
    if (!size) throw new Error(t('Cette page n’a pas pu être affichée.'));
    const shown = displaySize(size, 0);
    const scale = Math.min(width / shown.width, Math.sqrt(MOST_PIXELS / (shown.width * shown.height)));
    canvas.width = Math.max(1, Math.round(shown.width * scale));
    canvas.height = Math.max(1, Math.round(shown.height * scale));
    const { drawPage } = await import('../drawing/drawPage');
    const drawing = { view: { pdf, pageIndex }, rotation: size.rotate, scale, pixelRatio: 1, look: PLAIN_LOOK };
    await drawPage(canvas, drawing, signal);
    return { image: await blobOf(canvas, 'image/jpeg', 0.85), pageCount };
  }
  try {
    return await unlessAborted(signal, draw());
  } finally {
    releaseCanvas(canvas);
    void destroy();
  }
}
