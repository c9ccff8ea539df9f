import { t } from '../../i18n';
import { type EnginePage, enginePage, startPdf, viewportOf } from '../engine';
import { AnnotationMode } from '../engineLibrary';

/** Beyond it a file of pictures without loss takes too much memory. */
const MOST_WITHOUT_LOSS = 30;
const QUALITY = 0.95;
/** A plan gets a coarser picture: browsers draw on no larger one, and it must leave room for all else. */
const MAX_PIXELS = 100_000_000;
const MAX_SIDE = 32_000;

export interface SheetDrawing {
  dpi: number;
  /** Without one, long prints get the smaller pictures. */
  format?: 'png' | 'jpeg';
  /** Of a JPEG, up to 1. */
  quality?: number;
  /** Called before each sheet, and at the end. */
  onProgress?(done: number, total: number): void;
  signal?: AbortSignal;
}

export interface DrawnSheet {
  blob: Blob;
  /** In inches. */
  width: number;
  height: number;
}

/** The pages of a finished print, one canvas at a time. Whoever asks for the next has taken the one before. */
export async function* drawSheets(bytes: Uint8Array, drawing: SheetDrawing): AsyncGenerator<DrawnSheet, void> {
  const { dpi, quality = QUALITY, onProgress, signal } = drawing;
  const { pdf, destroy } = await startPdf(bytes, undefined, { drawnAside: true });
  try {
    const total = pdf.numPages;
    const format = drawing.format ?? (total > MOST_WITHOUT_LOSS ? 'jpeg' : 'png');
    for (let index = 0; index < total; index++) {
      signal?.throwIfAborted();
      onProgress?.(index, total);
      const page = await enginePage(pdf, index);
      const { width, height } = viewportOf(page, 1 / 72, page.rotate);
      const canvas = await drawSheet(page, Math.min(dpi, finestFor(width, height)));
      page.cleanup();
      const blob = await canvas.convertToBlob({ type: `image/${format}`, quality });
      // Its pixels go now, and not whenever the browser gets to it.
      canvas.width = canvas.height = 0;
      yield { blob, width, height };
    }
    onProgress?.(total, total);
  } finally {
    await destroy();
  }
}

/** In pixels per inch. */
const finestFor = (width: number, height: number) =>
  Math.min(Math.sqrt(MAX_PIXELS / (width * height)), MAX_SIDE / Math.max(width, height));

async function drawSheet(page: EnginePage, dpi: number) {
  const viewport = viewportOf(page, dpi / 72, page.rotate);
  const canvas = new OffscreenCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
  await page.render({
    canvas: canvas as unknown as HTMLCanvasElement,
    viewport,
    // For its layers too.
    intent: 'print',
    annotationMode: AnnotationMode.ENABLE,
  }).promise;
  return canvas;
}
