// Draws the sheets of a print, with an engine of its own: at the resolution of a printer each would hold up the page.
import { type EngineDocument, enginePage, startPdf, viewportOf } from '../engine';
import { createAnswerer, type Question } from '../workerCalls';

/** A plan gets a coarser picture: browsers draw on no larger one, and it has to leave room for all else. */
const MAX_PIXELS = 100_000_000;
const MAX_SIDE = 32_000;

export interface SheetPicture {
  dpi: number;
  type: string;
  quality: number;
}

/** One more for a rounding error would blur all of the picture. */
const wholePixels = (length: number) => Math.ceil(length - 0.001);

let pdf: EngineDocument;

const functions = {
  /** Answers how many sheets there are. */
  async open(bytes: Uint8Array) {
    ({ pdf } = await startPdf(bytes, undefined, { withoutFilters: true }));
    return pdf.numPages;
  },

  /** The size is in inches. */
  async draw(index: number, { dpi, ...encoding }: SheetPicture) {
    const page = await enginePage(pdf, index);
    const { width, height } = viewportOf(page, 1 / 72, page.rotate);
    const finest = Math.min(Math.sqrt(MAX_PIXELS / (width * height)), MAX_SIDE / Math.max(width, height));
    const viewport = viewportOf(page, Math.min(dpi, finest) / 72, page.rotate);
    const canvas = new OffscreenCanvas(wholePixels(viewport.width), wholePixels(viewport.height));
    // For its layers too. The paper is white.
    await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport, intent: 'print' }).promise;
    page.cleanup();
    const blob = await canvas.convertToBlob(encoding);
    // Its pixels go now, and not whenever the browser gets to it.
    canvas.width = canvas.height = 0;
    return { blob, width, height };
  },
};
export type SheetDrawer = typeof functions;

// The engine looks for its worker, its fonts and its canvases where a page has them.
Object.assign(globalThis, {
  window: globalThis,
  document: {
    baseURI: location.href,
    fonts: (globalThis as unknown as FontFaceSource).fonts,
    createElement: () => new OffscreenCanvas(1, 1),
  },
});

const answer = createAnswerer<SheetDrawer>(functions, reply => postMessage(reply));
addEventListener('message', ({ data }: MessageEvent<Question<SheetDrawer>>) => void answer(data));
