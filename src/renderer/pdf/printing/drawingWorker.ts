// Draws the sheets of a print, with an engine of its own: at the resolution of a printer each would hold up the page.
import { createQueue } from '../../../shared/queue';
import { type EngineDocument, enginePage, type FileBytes, startPdf, viewportOf } from '../engine';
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

/** Of workers only, which the page's types don't know. */
declare class FileReaderSync {
  readAsArrayBuffer(blob: Blob): ArrayBuffer;
}

let pdf: EngineDocument;
/** Fresh memory for each sheet would take longer than to draw a page of text. */
const canvas = new OffscreenCanvas(1, 1);
const inTurn = createQueue();

const functions = {
  /** For all who draw these sheets: each reads from it what it needs. */
  async share(bytes: Uint8Array) {
    return new Blob([bytes as Uint8Array<ArrayBuffer>]);
  },

  /** Answers how many sheets there are. */
  open: (file: Blob) =>
    inTurn(async () => {
      ({ pdf } = await startPdf(bytesOf(file), undefined, { withoutFilters: true }));
      return pdf.numPages;
    }),

  /** The size is in inches. */
  draw: (index: number, picture: SheetPicture) => inTurn(() => draw(index, picture)),
};
export type SheetDrawer = typeof functions;

function bytesOf(file: Blob): FileBytes {
  const reader = new FileReaderSync();
  const slice = (begin?: number, end?: number) => new Uint8Array(reader.readAsArrayBuffer(file.slice(begin, end)));
  return { length: file.size, slice };
}

async function draw(index: number, { dpi, ...encoding }: SheetPicture) {
  const page = await enginePage(pdf, index);
  const { width, height } = viewportOf(page, 1 / 72, page.rotate);
  const finest = Math.min(Math.sqrt(MAX_PIXELS / (width * height)), MAX_SIDE / Math.max(width, height));
  const viewport = viewportOf(page, Math.min(dpi, finest) / 72, page.rotate);
  const size = { width: wholePixels(viewport.width), height: wholePixels(viewport.height) };
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size);
  // For its layers too. The paper is white.
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport, intent: 'print' }).promise;
  page.cleanup();
  return { blob: await canvas.convertToBlob(encoding), width, height };
}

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
