import { fontRoom } from '../answers/fontRoom';
import { createCanvas, finishedCanvas, releaseCanvas } from '../drawing/canvas';
import { type EngineDocument, enginePage, startPdf, viewportOf } from '../opening/engine';
import { AnnotationMode } from '../opening/engineLibrary';
import { nextTask } from '../workers/nextTask';

export interface DrawnFace {
  canvas: HTMLCanvasElement;
  /** Of the face, in pixels of the window. */
  width: number;
  height: number;
}

interface FaceDrawing {
  /** The longer one, in pixels of the window. */
  side: number;
  /** Pixels of the canvas per pixel of the window. */
  pixelRatio: number;
  signal: AbortSignal;
}

/** The pages of a finished print, of which there are few, as small pictures. */
export async function drawFaces(bytes: Uint8Array, drawing: FaceDrawing): Promise<DrawnFace[]> {
  // A scan is made smaller by half, by a quarter…, yet keeps all that such a picture shows of a page.
  const maxImagePixels = 4 * (drawing.side * drawing.pixelRatio) ** 2;
  const { pdf, destroy } = await startPdf(bytes, undefined, {
    shared: true,
    maxImagePixels,
    ownerDocument: fontRoom(),
  });
  // The engine reads one while another is drawn.
  const faces = await Promise.allSettled(Array.from({ length: pdf.numPages }, (_, index) => draw(pdf, index, drawing)));
  void destroy();
  const drawn = faces.flatMap(face => (face.status === 'fulfilled' ? face.value : []));
  const failed = faces.find(face => face.status === 'rejected');
  if (!failed) return drawn;
  for (const { canvas } of drawn) releaseCanvas(canvas);
  throw failed.reason;
}

async function draw(pdf: EngineDocument, index: number, { side, pixelRatio, signal }: FaceDrawing) {
  const page = await enginePage(pdf, index);
  signal.throwIfAborted();
  const whole = viewportOf(page, 1, page.rotate);
  const scale = side / Math.max(whole.width, whole.height);
  const viewport = viewportOf(page, scale * pixelRatio, page.rotate);
  const canvas = createCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height), fontRoom());
  const task = page.render({ canvas, viewport, intent: 'print', annotationMode: AnnotationMode.ENABLE });
  // For a print the engine would not let the page answer before the end.
  task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
  const cancel = () => task.cancel();
  signal.addEventListener('abort', cancel);
  try {
    await task.promise;
    // The browser would copy the others for each frame that it draws.
    const finished = await finishedCanvas(canvas);
    return { canvas: finished, width: Math.ceil(whole.width * scale), height: Math.ceil(whole.height * scale) };
  } finally {
    signal.removeEventListener('abort', cancel);
    releaseCanvas(canvas);
  }
}
