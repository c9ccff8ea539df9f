import { t } from '../../i18n';

export const createCanvas = (width: number, height: number, owner = document) =>
  Object.assign(owner.createElement('canvas'), { width, height });

/** Drawn by the processor: the graphics card is slow at the many small paths of a page, and at giving pixels back. */
export function contextOf(canvas: HTMLCanvasElement) {
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('the browser gives no canvas to draw on');
  return context;
}

const finished = new WeakSet<HTMLCanvasElement>();

/**
 * The same picture in a canvas that can only show it. A canvas that can be drawn on costs three times its pixels once
 * shown.
 */
export const finishedCanvas = async (drawn: HTMLCanvasElement) =>
  showBitmap(drawn.cloneNode() as HTMLCanvasElement, await createImageBitmap(drawn));

export function showBitmap(canvas: HTMLCanvasElement, bitmap: ImageBitmap) {
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  finished.add(canvas);
  return canvas;
}

/** Whether a canvas can only show its picture, and is not drawn while it is seen. */
export const isFinished = (canvas: HTMLCanvasElement) => finished.has(canvas);

/** Gives its memory back now, and not whenever the browser gets to it. */
export function releaseCanvas(canvas: HTMLCanvasElement) {
  canvas.remove();
  if (finished.delete(canvas)) {
    // The browser draws an empty picture in its place, of the same size: for a page, that takes longer than a frame.
    canvas.width = 1;
    canvas.height = 1;
    canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(null);
  }
  canvas.width = 0;
  canvas.height = 0;
}

export async function blobOf(canvas: HTMLCanvasElement, type?: 'image/jpeg', quality?: number): Promise<Blob> {
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality));
  if (!blob) throw new Error(t('Conversion impossible'));
  return blob;
}

/** Nobody can draw on the canvas afterwards. */
export async function pngOf(canvas: HTMLCanvasElement): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return new Uint8Array(await (await blobOf(canvas)).arrayBuffer());
  } finally {
    releaseCanvas(canvas);
  }
}
