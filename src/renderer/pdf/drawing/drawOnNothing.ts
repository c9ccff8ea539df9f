import type { Size } from '../../../core/geometry/geometry';
import type { PageView } from '../editing/pageView';
import { enginePage, viewportOf } from '../opening/engine';
import { AnnotationMode } from '../opening/engineLibrary';
import { nextTask } from '../workers/nextTask';
import { blobOf, contextOf, createCanvas, releaseCanvas } from './canvas';

/** What a page draws, without its paper: what lies under it is seen. In points, of which each of its units may be several. */
export interface PaperlessPage extends Size {
  /** For as long as the picture is there. */
  url: string;
  picture: HTMLImageElement;
}

/** Browsers draw on no larger canvas. */
const MOST_PIXELS = 16_000_000;

const revoked = new FinalizationRegistry<string>(url => URL.revokeObjectURL(url));

/** A page without its paper. Who asks for it releases the canvas. */
interface PaperlessCanvas extends Size {
  canvas: HTMLCanvasElement;
  /** Pixels per point. */
  scale: number;
}

/**
 * `rotation` is the total one; `scale` says how many pixels there are for a point, as long as they are not too many.
 * What is drawn as for a print is drawn in a hidden tab too, which has no frames to wait for.
 */
export async function paperlessCanvas(
  view: PageView,
  rotation: number,
  wanted: number,
  { intent = 'display', withoutAnnotations = false } = {},
): Promise<PaperlessCanvas> {
  const page = await enginePage(view.pdf, view.pageIndex);
  const viewportAt = (scale: number) => viewportOf(page, scale * page.userUnit, rotation, { box: view.box });
  const { width, height } = viewportAt(1);
  const scale = Math.min(wanted, Math.sqrt(MOST_PIXELS / (width * height)));
  const viewport = viewportAt(scale);
  const canvas = createCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
  const task = page.render({
    canvas: null,
    canvasContext: contextOf(canvas),
    viewport,
    intent,
    annotationMode: withoutAnnotations ? AnnotationMode.DISABLE : AnnotationMode.ENABLE,
    optionalContentConfigPromise: view.contentConfig,
    background: 'rgba(0, 0, 0, 0)',
  });
  // For a print the engine would not let the page answer before the end.
  if (intent === 'print') task.onContinue = (goOn: () => void) => void nextTask().then(goOn);
  try {
    await task.promise;
    return { canvas, scale, width, height };
  } catch (error) {
    releaseCanvas(canvas);
    throw error;
  }
}

export async function drawOnNothing(
  view: PageView,
  rotation: number,
  scale: number,
  withoutAnnotations = false,
): Promise<PaperlessPage> {
  const { canvas, width, height } = await paperlessCanvas(view, rotation, scale, { withoutAnnotations });
  try {
    const url = URL.createObjectURL(await blobOf(canvas));
    const picture = Object.assign(new Image(), { src: url });
    revoked.register(picture, url);
    await picture.decode();
    return { url, picture, width, height };
  } finally {
    releaseCanvas(canvas);
  }
}
