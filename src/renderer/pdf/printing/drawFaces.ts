import { createCanvas, releaseCanvas } from '../drawing/canvas';
import { enginePage, startPdf, viewportOf } from '../engine';
import { AnnotationMode } from '../engineLibrary';

export interface DrawnFace {
  canvas: HTMLCanvasElement;
  /** Unscaled, in pixels of the window. */
  width: number;
  height: number;
}

/** The pages of a finished print as small pictures, whose longer side is `side` pixels of the window. */
export async function drawFaces(bytes: Uint8Array, side: number, pixelRatio: number, signal: AbortSignal) {
  const { pdf, destroy } = await startPdf(bytes, undefined, { shared: true });
  const faces: DrawnFace[] = [];
  try {
    for (let index = 0; index < pdf.numPages; index++) {
      signal.throwIfAborted();
      const page = await enginePage(pdf, index);
      const whole = viewportOf(page, 1, page.rotate);
      const scale = side / Math.max(whole.width, whole.height);
      const viewport = viewportOf(page, scale * pixelRatio, page.rotate);
      const canvas = createCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
      await page.render({ canvas, viewport, intent: 'print', annotationMode: AnnotationMode.ENABLE }).promise;
      faces.push({
        canvas,
        width: Math.ceil(whole.width * scale),
        height: Math.ceil(whole.height * scale),
      });
    }
    return faces;
  } catch (error) {
    for (const { canvas } of faces) releaseCanvas(canvas);
    throw error;
  } finally {
    void destroy();
  }
}
